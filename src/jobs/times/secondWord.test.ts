import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { MINUTE } from '../../core/text/units.ts'
import { wholeSeconds } from '../../core/time/clock.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { joblist } from '../../records/route/jobList.ts'
import { mergeRouteTimes } from './mergeRouteTimes.ts'
import { sendRouteTimes } from './routeTimes.ts'
import { setDepart, undo } from './stopReports.ts'

const customer = () => joblist()[1]
const textOf = (time: number) => formatDate(time, 'YYYY-MM-DD HH:mm:ss')

/** The driver's other phone has told the carrier how he set out, and then that he has arrived. */
async function arrivedWithOtherPhone() {
  const { time } = await simulatedDay()
  const now = wholeSeconds(Date.now())
  const [setOut, came, left] = [now - 31 * MINUTE, now - 30 * MINUTE, now - 10 * MINUTE]
  const start = { RouteDetailID: customer().RouteDetailID, ItemStart: textOf(setOut) }
  const arrival = { ...start, ItemArrive: textOf(came) }
  for (const row of [start, arrival]) mergeRouteTimes({ JOBS: [row] })
  expect(customer()).toMatchObject({ ItemArrive: came, ItemDepart: 0 })
  return { time, came, left, departure: { ...arrival, ItemDepart: textOf(left) } }
}

test("a stop's departure comes from the driver's other phone, as its arrival did", async () => {
  const { came, left, departure } = await arrivedWithOtherPhone()
  await sendRouteTimes(joblist())
  mergeRouteTimes({ JOBS: [departure] })
  expect(customer()).toMatchObject({ ItemArrive: came, ItemDepart: left })
})

test('a departure that the driver has taken back here stays so, although he had arrived with his other phone', async () => {
  const { time, came, departure } = await arrivedWithOtherPhone()
  const { RouteDetailID } = customer()
  const tapped = setDepart(RouteDetailID)
  await time.passes(MINUTE)
  await tapped
  const takenBack = undo(RouteDetailID)
  await time.passes(MINUTE)
  await takenBack
  mergeRouteTimes({ JOBS: [departure] })
  expect(customer()).toMatchObject({ ItemArrive: came, ItemDepart: 0 })
})
