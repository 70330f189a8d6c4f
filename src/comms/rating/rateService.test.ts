/*
 * Follows a rating from the question to the carrier: the answer is first kept in `officeMessages`
 * and travels only with the next job list.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { modalButton } from '../../core/screen/prompts/prompt.ts'
import { getJobs, WHOLE_LIST } from '../../jobs/sync/getJobs.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'
import { rateService } from './rateService.ts'

test('what the driver answers goes with the next job list', async () => {
  const { server, time } = await simulatedDay()
  Object.assign(officeMessages, { ratingMessage: 'How did we do?', ratingScheduleID: 17 })
  // Not awaited, as it ends only after a button is pressed.
  void rateService()
  await time.settled()
  // Buttons count from 1, so 2 picks the second answer, "Poor".
  modalButton(2)
  await time.settled()
  expect(officeMessages).toMatchObject({ ratingMessage: '', ratingResponse: 'Poor' })
  await getJobs(WHOLE_LIST)
  expect(server.holdings.received.ratings).toMatchObject([{ RATINGID: 17, RATING: 'Poor' }])
})
