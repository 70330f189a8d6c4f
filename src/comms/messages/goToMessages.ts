import type { LineOf } from '../../core/screen/lines/line.ts'
import { pushPage } from '../../core/screen/pages/pageStack.ts'
import { modalDisplay, modalHideTry } from '../../core/screen/prompts/busy.ts'
import { SECOND } from '../../core/text/units.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { text } from '../../i18n/text.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'

export async function goToMessages(): Promise<void> {
  if (mustWait()) return
  modalDisplay(text('Loading Messages . . .'), 10 * SECOND)
  await pushPage('messages').finally(modalHideTry)
}

/** Stands on the home page and on the log page, as either may be open while the driver drives. */
export const MESSAGES_LINE: LineOf<unknown> = {
  text() {
    const count = officeMessages.messagesWaiting
    return count > 0 && text(count === 1 ? '1 message' : '{0} messages', count)
  },
  tap: goToMessages,
}
