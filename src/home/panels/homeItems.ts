/*
 * Lists the buttons below the day's stops and words their labels, with the unread count on the
 * messages button.
 */
import type { PageName } from '../../core/screen/pages/pageNames.ts'
import { text } from '../../i18n/text.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'

export type HomeItem = { title: string; page: PageName }

/** The buttons below the day's stops. */
export const HOME_ITEMS: HomeItem[] = [
  { title: 'Jobs', page: 'job' },
  { title: 'Msg', page: 'messages' },
  { title: 'Map It', page: 'map' },
  { title: 'Picture', page: 'camera' },
]

/** "Msg  2" while two messages are unread. */
export function labelOf({ title, page }: HomeItem): string {
  const { messagesWaiting } = officeMessages
  // The count is added after translation, so the title alone is looked up; at 0 no number appears.
  return page === 'messages' && messagesWaiting > 0 ? `${text(title)}  ${messagesWaiting}` : text(title)
}
