import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'

const ANSWERS = ['Great', 'Poor']

/** Asks the driver what the support wants to know. The next job list takes his answer along. */
export async function rateService(): Promise<void> {
  const { ratingMessage, ratingScheduleID } = officeMessages
  const { button } = await modalShowMessage({ title: 'Rating', msg: ratingMessage, buttons: ANSWERS })
  // Unanswered it can be asked again, and another question may have come meanwhile.
  if (button === 0 || officeMessages.ratingScheduleID !== ratingScheduleID) return
  Object.assign(officeMessages, { ratingMessage: '', ratingResponse: ANSWERS[button - 1] })
  await storeJobState()
}
