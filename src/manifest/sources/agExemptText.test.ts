import { beforeEach, expect, test } from 'vitest'
import { nextTick } from 'vue'
import { resetRecords } from '../../core/record.ts'
import { DAY_UNIX } from '../../core/text/units.ts'
import { routeItem } from '../../jobs/route/routeItem.ts'
import { agExemption } from '../../records/log/agExemption.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { AG_SOURCE, jobList } from '../../records/route/jobList.ts'
import manifest from '../start.ts'
import { generateAgExemptStr } from './agExemptText.ts'

beforeEach(resetRecords)

const SHOWN = 5 * DAY_UNIX
const onDay = (routeDay: number) => [routeItem({ JobLocationBased: AG_SOURCE, routeDay })]
const NEAR = { agExempt: true, agDist: 40 }
const FAR = { agExempt: false, agDist: 12 }

test.each([
  { route: onDay(SHOWN), now: NEAR, text: 'Agriculture Exemption - 40 Air Miles', isExempt: true },
  { route: onDay(SHOWN), now: FAR, text: 'No Agriculture Exemption - 12 Air Miles', isExempt: false },
  { route: onDay(SHOWN), now: {}, text: 'No Agriculture Exemption', isExempt: false },
  { route: onDay(0), now: NEAR, text: 'No Agriculture Exemption - No Sources', isExempt: false },
  {
    route: [routeItem({ routeDay: SHOWN })],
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
  eLogData.currentLogDate = SHOWN
  jobList.joblistAll = route
  Object.assign(agExemption, now)
  expect(generateAgExemptStr()).toBe(text)
  expect(agExemption.currExempt).toBe(isExempt)
})

test('who comes within reach of his source is exempt at once, also while no page tells him', async () => {
  manifest.listen()
  eLogData.currentLogDate = SHOWN
  jobList.joblistAll = onDay(SHOWN)
  for (const agExempt of [true, false]) {
    agExemption.agExempt = agExempt
    await nextTick()
    expect(agExemption.currExempt).toBe(agExempt)
  }
})
