/*
 * Checks the words that `exemptionText()` returns together with the flag `currExempt` that it sets
 * on the way. The table puts a route and an exemption record in place and calls it directly. The
 * last test only starts the manifest's listeners and changes the record, so there the flag has to
 * follow without a call from the test.
 */
import { beforeEach, expect, test } from 'vitest'
import { nextTick } from 'vue'
import { resetRecords } from '../../core/record.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { routeItem } from '../../jobs/route/routeItem.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { AG_SOURCE, jobList } from '../../records/route/jobList.ts'
import manifest from '../start.ts'
import { exemptionText } from './agExemptText.ts'

beforeEach(resetRecords)

const TODAY = todayMidnight()
const onDay = (routeDay: number) => [routeItem({ JobLocationBased: AG_SOURCE, routeDay })]
const NEAR = { agExempt: true, agDist: 40 }
const FAR = { agExempt: false, agDist: 12 }

test.each([
  { route: onDay(TODAY), now: NEAR, text: 'Agriculture Exemption - 40 Air Miles', isExempt: true },
  { route: onDay(TODAY), now: FAR, text: 'No Agriculture Exemption - 12 Air Miles', isExempt: false },
  { route: onDay(TODAY), now: {}, text: 'No Agriculture Exemption', isExempt: false },
  { route: onDay(0), now: NEAR, text: 'No Agriculture Exemption - No Sources', isExempt: false },
  {
    route: [routeItem({ routeDay: TODAY })],
    now: NEAR,
    text: 'No Agriculture Exemption - No Sources',
    isExempt: false,
  },
  {
    route: [],
    now: { ...FAR, manualExemption: true },
    text: 'Agriculture Exemption - 12 Air Miles',
    isExempt: true,
  },
])('$text', ({ route, now, text, isExempt }) => {
  jobList.joblistAll = route
  // Overwrites just the keys given. The case with `now: {}` leaves `agDist` undefined after the
  // reset, which is why its text ends without a distance.
  Object.assign(agExemption, now)
  expect(exemptionText()).toBe(text)
  expect(agExemption.currExempt).toBe(isExempt)
})

test('who comes within reach of his source is exempt at once, also while no page tells him', async () => {
  manifest.listen()
  jobList.joblistAll = onDay(TODAY)
  // The order matters: `false` after `true` shows that the flag also falls again.
  for (const agExempt of [true, false]) {
    agExemption.agExempt = agExempt
    await nextTick()
    expect(agExemption.currExempt).toBe(agExempt)
  }
})
