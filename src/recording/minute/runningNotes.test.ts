import { afterEach, expect, test } from 'vitest'
import { resetRecords } from '../../core/record.ts'
import { row, rowsOf } from '../../elog/testing/testLog.ts'
import { BY_EXEMPTION, duty, IN_PERSONAL_CONVEYANCE } from '../../records/log/duty.ts'
import { specialExemption } from '../../records/log/specialExemption.ts'
import { routeData } from '../../records/route/routeData.ts'
import { withRunningNotes } from './runningNotes.ts'

afterEach(resetRecords)

test('a duty without a reading has the odometer of the one before it, a fuel stop has none', () => {
  const readings = [0, 1000, 0, null, 0, 1200, 0]
  const log = rowsOf('off 0-1, on 1-2, drive 2-3, on 3-4, fuel 4-4, drive 4-5, off 5-6').map(
    (row, index) => ({
      ...row,
      odometer: readings[index],
    }),
  )
  expect(withRunningNotes(log).map(({ odometer }) => odometer)).toEqual([0, 1000, 1000, 1000, 0, 1200, 1200])
})

test('another truck has an odometer of its own', () => {
  const log = rowsOf('on 0-1, drive 1-2, on 2-3').map((row, index) => ({
    ...row,
    ...{ odometer: [1000, 0, 0][index], assetid: [41, 43, 41][index] },
  }))
  expect(withRunningNotes(log).map(({ odometer }) => odometer)).toEqual([1000, 0, 1000])
})

test('the carrier’s own exemption is noted once in the running duty, behind what stands there', () => {
  const log = rowsOf('on 0-1, on* 1-2, fuel 1:30-1:30').map((row) => ({
    ...row,
    reason: '|Waiting Time| Loading',
  }))
  specialExemption.specialExemptionDesc = 'Storm relief'
  expect(withRunningNotes(log)).toEqual(log)
  Object.assign(duty, { moveType: IN_PERSONAL_CONVEYANCE, moveOrigin: BY_EXEMPTION })
  const noted = withRunningNotes(withRunningNotes(log))
  expect(noted.map(({ reason }) => reason)).toEqual([
    '|Waiting Time| Loading',
    '|Waiting Time| Loading|Storm relief|',
    '|Waiting Time| Loading',
  ])
})

test.each([
  { when: 'the carrier names it', begins: 0, names: 41, goesOn: [41, 1000] },
  { when: 'he takes his next one before that', begins: 0, names: 43, goesOn: [41, 1000] },
  { when: 'this phone remembers an older one', begins: 42, names: 41, goesOn: [41, 1000] },
  { when: 'he has changed trucks here', begins: 42, names: 43, goesOn: [42, 77] },
  { when: 'this phone knows it by now', begins: 41, names: 41, goesOn: [41, 77] },
  { when: 'he had rested there', log: 'off 6-7, on* 7-8', begins: 0, names: 43, goesOn: [0, 77] },
  { when: 'he rests on', log: 'off 6-7, off* 7-8', begins: 0, names: 43, goesOn: [41, 1000] },
  { when: 'he rests here', log: 'on 6-7, off* 7-8', begins: 0, names: 43, goesOn: [0, 77] },
])(
  'who comes from another phone goes on with truck and odometer $goesOn, when $when',
  ({ log: told = 'on 6-7, on* 7-8', begins, names, goesOn }) => {
    Object.assign(routeData, { routeTractorID: names })
    const [there, here] = rowsOf(told)
    const log = [
      { ...row('on 5-6'), assetid: 42, odometer: 500 },
      { ...there, assetid: 41, odometer: 1000 },
      { ...here, assetid: begins, odometer: 77 },
    ]
    const running = withRunningNotes(log)[2]
    expect([running.assetid, running.odometer]).toEqual(goesOn)
  },
)
