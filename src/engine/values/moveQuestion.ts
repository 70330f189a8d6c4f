// In Canada, an engine stop makes the app ask the driver whether his yard move or personal conveyance goes on. And a yard move ends if the
// truck is faster than the carrier allows in a yard.
import { isCanadian } from '../../config/facts/ruleChoices.ts'
import { configNumber } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { record } from '../../core/record.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { text } from '../../i18n/text.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { duty, IN_YARD_MOVE } from '../../records/log/duty.ts'
import { clearMotionTimers } from '../motion/motionTest.ts'
import { endOfMoveWished } from '../wishes.ts'

const question = record<{ promptSpecialMove?: RaisedPrompt }>(() => ({}))

const NO = 2

export async function askAboutMove(): Promise<void> {
  if (!duty.moveType || question.promptSpecialMove) return
  const move = duty.moveType === IN_YARD_MOVE ? 'Yard Move' : 'Authorized Personal Use'
  question.promptSpecialMove = raisePrompt({
    title: 'SPECIAL MOVE',
    msg: text('Engine Power Off Detected. Do you want to continue in {0}?', text(move)),
    buttons: ['Yes', 'No'],
    evenInMotion: true,
  })
  const { button } = await question.promptSpecialMove.answer
  question.promptSpecialMove = undefined
  if (button === NO) endOfMoveWished.emit()
  if (button > 0) clearMotionTimers()
}

/** A special move ends if the driver drives off without answering the question. */
export function endUnansweredMove(): void {
  if (!question.promptSpecialMove || !duty.moveType || obdData.cSpeed <= 8) return
  question.promptSpecialMove.withdraw()
  endOfMoveWished.emit()
}

export function endFastYardMove(kmh: number): void {
  if (!build.canadaSpecific || !isCanadian() || duty.moveType !== IN_YARD_MOVE) return
  const limit = configNumber('MAX_YARD_MOVE_SPEED')
  if (kmh <= limit) return
  endOfMoveWished.emit()
  const at = formatDate(Date.now(), 'YYYY-MM-DD HH:mm:ss')
  void saveEldEdits(`Driver > ${limit} km, Yard Move disabled at ${at}`, { type: AUDIT_NOTE })
  showToast(text('Speed > {0} km, disabling Yard Move', limit))
}
