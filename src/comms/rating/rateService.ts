import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { modalShowMessage } from '../../core/screen/prompts/prompt.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'

const ANSWERS = ['Great', 'Poor']

/** Asks the driver to rate the support. His answer goes to the carrier with the next request for the job list. */
export async function rateService(): Promise<void> {
  const { ratingMessage } = officeMessages
  const { button } = await modalShowMessage({ title: 'Rating', msg: ratingMessage, buttons: ANSWERS })
  // A question that was closed without an answer can be asked again.
  if (button === 0) return
  Object.assign(officeMessages, { ratingMessage: '', ratingResponse: ANSWERS[button - 1] })
  await storeJobState()
}
