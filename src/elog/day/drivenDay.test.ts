/*
 * Checks the miles that `drivenDay` counts per truck and the row with which `endOf` closes a day.
 * Each case writes a day as two short texts, one of duties and one of odometers, which `trucksOf`
 * joins by position and `driven` turns into a line such as "41: 120 of 1000-1120". The later tests
 * note where a truck was left in the `TRUCK_STANDS` setting, which has to happen before the call
 * that is checked.
 */
import { expect, test } from 'vitest'
import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { noteSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { DAY, row, rowsOf } from '../testing/testLog.ts'
import { drivenDay, type Entered, endOf } from './drivenDay.ts'

/** The day's odometers. One of another truck has its number in front, `truck:odometer`. The last one ends the day. */
function trucksOf(log: string, readings: string, entered?: Entered) {
  const told = readings.split(' ').map((reading) => {
    // Reversing puts the odometer first whether or not a truck is named: "43:500" gives 500 and
    // 43, while "1000" leaves the truck at its default, 41. A "-" on either side becomes null, as
    // in a row that lacks the value.
    const [odometer, truck = '41'] = reading.split(':').reverse()
    return {
      odometer: odometer === '-' ? null : Number(odometer),
      assetid: truck === '-' ? null : Number(truck),
    }
  })
  const rows = rowsOf(log).map((row, place) => ({ ...row, ...told[place] }))
  // A reading beyond the last row becomes the day's end, with status 0, off duty. With as many
  // readings as rows there is no end, and the last row's odometer closes the count.
  const end = told[rows.length] && { status: 0, ...told[rows.length] }
  return drivenDay(DAY, rows, end, entered)
}

const driven = (...day: Parameters<typeof trucksOf>) =>
  trucksOf(...day)
    .map(({ assetid, lowest, highest, miles }) => `${assetid}: ${miles} of ${lowest}-${highest}`)
    .join(', ')

// While a colleague drives, the readings are 1000, 1250, 1550 and 1650. The first 250 miles follow
// a drive and count, the 300 during the sleep don't, and the last 100 do, which makes 350, though
// the range is still 1000-1650. In the case with 99000, that reading is near no other and is
// dropped. The step from 1080 back to 1000 counts as 0, and then come 50 and 50, so 100.
test.each([
  {
    when: 'he is still driving',
    log: 'on 6-7, drive 7-9',
    read: '1000 1000 1120',
    says: '41: 120 of 1000-1120',
  },
  {
    when: 'a colleague drives while he sleeps',
    log: 'drive 0-4, sleep 4-10, drive 10-12, on 12-13',
    read: '1000 1250 1550 1650',
    says: '41: 350 of 1000-1650',
  },
  {
    when: 'the truck is noticed a mile late',
    log: 'on 5-6, drive 6-8, on 8-9, drive 9-10',
    read: '1000 1001 1100 1101 1150',
    says: '41: 150 of 1000-1150',
  },
  {
    when: 'he changes trucks',
    log: 'drive 6-8, off 8-9, on 9-10, drive 10-11',
    read: '1000 1100 43:500 43:500 43:560',
    says: '41: 100 of 1000-1100, 43: 60 of 500-560',
  },
  {
    when: 'he takes another truck for the next day',
    log: 'drive 6-8, off 8-9',
    read: '1000 1100 43:500',
    says: '41: 100 of 1000-1100',
  },
  {
    when: 'he is back in his first truck the next day, and others have driven it since',
    log: 'drive 6-8, off 8-9, on 9-10',
    read: '1000 1100 43:500 1300',
    says: '41: 100 of 1000-1100, 43: 0 of 500-500',
  },
  {
    when: 'an hourly position lies over the drive',
    log: 'drive 6-8, hourly 7-7, on 8-9',
    read: '1000 1060 1120',
    says: '41: 120 of 1000-1120',
  },
  {
    when: 'rows lack their truck or its odometer',
    log: 'off 0-6, drive 6-8, on 8-9, off 9-10',
    read: '-:1000 1000 - -:1100',
    says: '41: 100 of 1000-1100',
  },
  {
    when: 'a reading is another truck’s, and one was put right',
    log: 'drive 0-1, drive 1-2, drive 2-3, drive 3-4, on 4-5',
    read: '1080 1000 99000 1050 1100',
    says: '41: 100 of 1000-1100',
  },
  {
    when: 'the last reading is another truck’s',
    log: 'drive 6-8, on 8-9',
    read: '1000 1100 99000',
    says: '41: 100 of 1000-1100',
  },
  {
    when: 'the truck gets a new engine computer',
    log: 'drive 6-8, on 8-9, drive 9-10, on 10-11',
    read: '256000 256100 12 62 62',
    says: '41: 150 of 12-62',
  },
  { when: 'nothing was read', log: 'drive 6-8', read: '-', says: '41: 0 of 0-0' },
  {
    when: 'one odometer was read',
    log: 'on 5-6, drive 6-8',
    read: '- 256000',
    says: '41: 0 of 256000-256000',
  },
  { when: 'nobody named a truck', log: 'drive 6-8', read: '-:1000 -:1100', says: '0: 100 of 1000-1100' },
  {
    when: 'a colleague parks it a mile away',
    log: 'drive 6-8, sleep 8-9, on 9-10',
    read: '1000 1100 1101',
    says: '41: 100 of 1000-1101',
  },
])('what was driven, when $when', ({ log, read, says }) => {
  expect(driven(log, read)).toBe(says)
})

// Entered odometers replace what was read, so 1000 and truck 43's 9 don't show up, and both rows
// fall under truck 0. An end of 0 means that none was entered yet: the miles stay at 0 instead of
// -5000, and the range leaves the 0 out.
test.each([
  { entered: { start: 5000, end: 5210 }, says: '0: 210 of 5000-5210' },
  { entered: { start: 5000, end: 0 }, says: '0: 0 of 5000-5000' },
])('the odometers that a driver has entered are those of his whole day: $says', ({ entered, says }) => {
  expect(driven('drive 6-8, on 8-9', '1000 43:9', entered)).toBe(says)
})

// The second row names no truck and takes 41 from the row before. The end stands at 1120 but still
// has 100 miles driven, since the last 20 were run after the drive was over. With entered
// odometers the rows keep their own trucks, 41 and 43.
test.each([
  {
    odometers: 'the truck has told',
    read: '1000 -:1100 1120',
    rows: [
      { assetid: 41, odometer: 1000, driven: 0 },
      { assetid: 41, odometer: 1100, driven: 100 },
    ],
    end: { odometer: 1120, driven: 100 },
  },
  {
    odometers: 'he has entered',
    read: '1000 43:9',
    entered: { start: 5000, end: 5210 },
    rows: [
      { assetid: 41, odometer: 5000, driven: 0 },
      { assetid: 43, odometer: 5210, driven: 210 },
    ],
    end: undefined,
  },
])('each duty has its truck and the miles by then, where $odometers', ({ read, entered, rows, end }) => {
  expect(trucksOf('drive 6-8, on 8-9', read, entered)).toMatchObject([{ rows, end }])
})

// After a duty other than driving, the higher of its own odometer and the one noted for the truck
// counts: 1000 alone, or 1002 against 1000. If both are missing, the next day's 1310 steps in.
// After a drive, 1310 is taken straight away.
test.each([
  { when: 'others have driven it since', last: 'off 20-24', odometer: 1000, ends: 1000 },
  {
    when: 'his phone has heard it roll on after his last tap',
    last: 'off 20-24',
    odometer: 1000,
    left: 1002,
    ends: 1002,
  },
  { when: 'nobody knows where he left it', last: 'off 20-24', odometer: null, ends: 1310 },
  { when: 'he drives on over midnight', last: 'drive 20-24', odometer: 1000, ends: 1310 },
])('a certified day ends with $ends, when $when', ({ last, odometer, left, ends }) => {
  const stand = { truck: 41, driver: getPeopleID(), day: DAY, first: 900, miles: left, engine: '', at: 0 }
  // An empty list is written as well, so that the stand of the case before doesn't count in this
  // one.
  noteSettings({ TRUCK_STANDS: JSON.stringify(left ? [stand] : []) })
  const next = row('off 0-6', { odometer: 1310 }, dayDelta(DAY, 1))
  // The certification comes after the last duty and must not be taken for it, as it says nothing
  // about where the truck stood.
  const rows = [row(last, { odometer, assetid: 41 }), row('cert 23-23'), next]
  expect(endOf(DAY, rows)?.odometer).toBe(ends)
})

test.each([
  { ago: 0, log: 'drive 6-7', ends: 1400 },
  { ago: 1, log: 'drive 20-24', ends: 1400 },
  { ago: 2, log: 'off 20-24', ends: undefined },
])('a log that tells nothing behind the day $ago days ago lets it end with $ends', ({ ago, log, ends }) => {
  setOdometers({ routeODEnd: 1400 })
  // The day is counted back from `todayMidnight`, with which `endOf` compares. Today and, for lack
  // of a next duty, yesterday end with the present moment and its 1400. Two days back, the present
  // is no longer an answer.
  const day = dayDelta(todayMidnight(), -ago)
  expect(endOf(day, [row(log, { odometer: 1000, assetid: 41 }, day)])?.odometer).toBe(ends)
})

test('a day without duties ends where the next one begins', () => {
  const next = row('off 0-6', { odometer: 1310 }, dayDelta(DAY, 1))
  expect(endOf(DAY, [next])).toEqual(next)
})

test('a drive that his log tells on into his next truck has the miles up to where he left the first', () => {
  const left = { truck: 41, driver: getPeopleID(), day: DAY, first: 1000, miles: 1100, engine: '', at: 0 }
  // Truck 41 has a single reading of its own, 1000, which alone would make 0 miles. As its last
  // duty is a drive and another truck follows, the noted 1100 closes it: 100 miles. Truck 43 then
  // counts from 500 to 560.
  noteSettings({ TRUCK_STANDS: JSON.stringify([left]) })
  expect(driven('drive 6-8, drive 8-9, on 9-10', '1000 43:500 43:560')).toBe(
    '41: 100 of 1000-1100, 43: 60 of 500-560',
  )
})
