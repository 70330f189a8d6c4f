/*
 * Checks the finished officer's file from the outside: the tests build loaded data with `eldData`,
 * run `convert` at the fixed time NOW, and read the text back with the officer's reader. The
 * helper `segment` insists that the whole file is free of faults, so a test of one field also
 * fails when another part becomes unreadable. Expected values are the file's own fields, picked by
 * their place in a record. The agriculture test changes a global setting and puts it back before
 * it converts.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { readEldFile } from '../../sim/officer/readEldFile.ts'
import { setConfigID } from '../config/settings.ts'
import { dayDelta } from '../core/time/clock.ts'
import { at, DAY } from '../elog/testing/testLog.ts'
import type { Manifest } from '../records/route/routeData.ts'
import { convert } from './convert.ts'
import { eventCheckValue, fileCheckValue, lineCheckValue } from './lines/checkValues.ts'
import type { EldFileData } from './load/load.ts'
import { eldData, logOf, NOW, OTHER_TRUCK, summary, TRUCK } from './testing/eldData.ts'

/** As the officer reads it. */
function segment(title: string, more: Partial<EldFileData> = {}): string[][] {
  const { segments, faults } = readEldFile(convert(eldData(more), NOW).hosBlob)
  expect(faults).toEqual([])
  return segments[title]
}

const header = (more: Partial<EldFileData>) => segment('ELD File Header Segment:', more)
const events = (more: Partial<EldFileData>) => segment('ELD Event List:', more)
const power = (more: Partial<EldFileData>) => segment('CMV Engine Power-Up and Shut Down Activity:', more)
/**
 * Places count from 1, while the arrays count from 0. An empty field still gets its separating
 * space, which is why some expectations hold two spaces in a row.
 */
const column = (records: string[][], ...places: number[]) =>
  records.map((record) => places.map((place) => record[place - 1]).join(' '))

// 34 is 0x22, the value just expected for the line 'abc', so the third number is what a file with
// that single line would get. A sum of 0 still gives a value of its own.
test('the check values are those of the rule', () => {
  const values = [lineCheckValue('abc').toString(16), eventCheckValue('abc')]
  expect([...values, fileCheckValue(34), fileCheckValue(0)]).toEqual(['22', '77', '968D', '969C'])
})

test('whatever people write, the officer can read the file', () => {
  // The unit 'binary' draws from the whole range of code points, so the strings can hold commas,
  // carriage returns and control characters, which would break a record apart if they reached the
  // file as they are.
  const text = fc.string({ unit: 'binary', maxLength: 90 })
  fc.assert(
    fc.property(text, text, text, text, (name, note, comment, other) => {
      const { driver, company } = eldData()
      const { hosBlob, outFile } = convert(
        eldData({
          driver: { ...driver, name, email: other, license: note },
          coDriver: { name: other, email: name },
          company: { ...company, name: comment },
          comment,
          entries: logOf('off 0-8, drive 8-9, on 9-10').map((entry) => ({ ...entry, reason: note })),
          summaries: [summary(DAY, { RouteTrackingID: other, LoginList: [note], DriverEnteredVIN: name })],
        }),
        NOW,
      )
      expect(readEldFile(hosBlob).faults).toEqual([])
      // Five characters of the last name, two digits, two for the digit sum, six for the date, a
      // hyphen and nine for company and driver make the 25.
      expect(outFile).toMatch(/^[\w ()-]{25}\.txt$/)
    }),
  )
})

// A middle name and 'Jr' are dropped, and a single name counts as the last name. Of two words in
// the licence the second is the state: 'TX AL' is number TX of AL. Where no state is given, the
// company's 'Ontario' supplies ON. An empty licence becomes NOLICENSE.
test.each([
  { name: 'Ann Mary Lee', license: 'D123 4567 TX', says: 'Lee Ann TX D123' },
  { name: 'Ann,Lee,Jr', license: '', says: 'Lee Ann ON NOLICENSE' },
  { name: 'Ann', license: '99', says: 'Ann  ON 99' },
  { name: 'Ann Lee', license: 'TX AL', says: 'Lee Ann AL TX' },
  { name: 'Ann Lee', license: 'WDLDEX7281KD WA', says: 'Lee Ann WA WDLDEX7281KD' },
  { name: 'Ann Lee', license: 'G0817-25108-60419 QC', says: 'Lee Ann QC G0817-25108-60419' },
])('the driver $name with the licence "$license"', ({ name, license, says }) => {
  const { driver, company } = eldData()
  const [line] = header({ driver: { ...driver, name, license }, company: { ...company, state: 'Ontario' } })
  expect(column([line], 1, 2, 4, 5)).toEqual([says])
})

// A co-driver with a single name gets 'None' as first name, where the driver's stays empty. No
// co-driver at all leaves both fields empty.
test.each([
  { name: 'Ann Mary Lee', says: 'Lee Ann' },
  { name: 'Ann', says: 'Ann None' },
  { name: '', says: ' ' },
])('the co-driver "$name"', ({ name, says }) => {
  expect(column([header({ coDriver: { name, email: '' } })[1]], 1, 2)).toEqual([says])
})

test('the header tells vehicle, documents, place and exemption', () => {
  const yesterday = dayDelta(DAY, -1)
  // The file begins yesterday, yet 'BOL 5' from the day before that is still named. 'BOL,7' stands
  // in two summaries and is written once, with a space for its comma. The trailer number 0 is left
  // out.
  const lines = header({
    firstDay: yesterday,
    summaries: [
      summary(DAY, { RouteTrackingID: 'BOL,7', DriverEnteredVIN: '1XK', RouteTrailerID: [OTHER_TRUCK, 0] }),
      summary(yesterday, { RouteTrackingID: 'BOL,7', RouteTrailerID: [OTHER_TRUCK] }),
      summary(dayDelta(DAY, -2), { RouteTrackingID: 'BOL 5' }),
    ],
    entries: logOf('off 0-8, on 8-9', [], { lat: '41.499', lon: '-87' }),
    isExempt: true,
    history: new Map([
      [TRUCK, [{ assetid: TRUCK, transtime: at('9'), vin: '', iosixstr: '1250,88,500000.5,5120.55' }]],
    ]),
    comment: 'a, b',
  })
  // The two lines before these name driver and co-driver. The minus marks a VIN that the driver
  // typed, 5120.55 hours are rounded to 5120.6, and the comma in 'a, b' turns into a second space.
  expect(lines.slice(2).map((line) => line.join('|'))).toEqual([
    'Truck 118 |-1XK|119',
    '1234567|Carrier|8|000000|05',
    'BOL 7 BOL 5|E',
    '061026|140509|41.50|-87.00|0|5120.6',
    'K7VA|QT48RW|0123456789ABCDEF0123456789ABCDEF|a  b',
  ])
})

test('documents that are cut off end with a letter', () => {
  // The text has 41 characters and its 40th is a space. The field ends at the 39th, so no space is
  // left hanging.
  const RouteTrackingID = `${'B'.repeat(39)} 7`
  expect(header({ summaries: [summary(DAY, { RouteTrackingID })] })[4][0]).toBe('B'.repeat(39))
})

// Miles count from the first odometer: 1010 - 1000 is 10, and the leap from 1020 to 9000 adds
// nothing to the 20. Without engine hours at both ends, the time at the wheel stands in, so 8 to
// 10:30 gives 2.5. From 50 to 200 hours would be 150, and 99.9 is written. Odometers entered by
// the driver count only for the whole day: 5210 - 5000 puts 210 on the last event.
test.each([
  {
    when: 'one odometer is far off',
    entries: logOf('drive 0-1, drive 1-2, drive 2-3, on 3-4', [1000, 1010, 1020, 9000]),
    says: ['0 0.0', '10 1.0', '20 2.0', '20 3.0'],
  },
  {
    when: 'the engine tells nothing',
    entries: logOf('off 0-8, drive 8-10:30, on 10:30-12'),
    says: ['0 0.0', '0 0.0', '0 2.5'],
  },
  {
    when: 'only the end of the day has hours: the engine told them last week',
    entries: logOf('off 0-8, drive 8-10:30, on 10:30-12'),
    ends: new Map([[DAY, { ...logOf('on 12-13')[0], engineHours: 5120 }]]),
    says: ['0 0.0', '0 0.0', '0 2.5'],
  },
  {
    when: 'a mile count is too long',
    entries: logOf('drive 0-1, on 1-2', [1000, 11000]).map((entry, place) => ({
      ...entry,
      engineHours: [50, 200][place],
    })),
    says: ['0 0.0', '0 99.9'],
  },
  {
    when: 'the driver entered the odometers',
    entries: logOf('off 0-8, drive 8-9, on 9-10, drive 10-11, off 11-12', [0, 7, 8, 9, 9]),
    manifest: { [DAY]: { StartOdometerAOBRD: 5000, EndOdometerAOBRD: 5210 } as Manifest },
    says: ['0 0.0', '0 0.0', '0 0.0', '0 0.0', '210 2.0'],
  },
])('miles and engine hours of a day, when $when', ({ says, ...more }) => {
  expect(column(events(more), 8, 9)).toEqual(says)
})

test('each duty has its type, code and origin, and its note goes along', () => {
  const more = {
    entries: logOf('off 0-1, drive 1-2, pc* 2-3, yard^ 3-4', [], { lat: '41.499', reason: 'Rain, fog' }),
  }
  // Field 3 is the origin, 4 the type and 5 the code. Personal conveyance and yard moves share
  // type 3 and differ in the code, and the marks * and ^ in the test log show up as origins 3 and
  // 4.
  expect(column(events(more), 1, 3, 4, 5, 7, 10)).toEqual([
    '1 2 1 1 000000 41.5',
    '2 1 1 3 010000 41.5',
    '3 2 3 1 020000 41.5',
    '4 3 3 2 030000 41.5',
  ])
  // The leading 2 is the number of the event that the note belongs to, here the drive.
  expect(segment('ELD Event Annotations or Comments:', more)[1]).toEqual([
    ...['2', 'doe@carrier.example', 'Rain  fog', '061026', '010000', ''],
  ])
})

test('who changes trucks in a day has a line, a number and the miles of each', () => {
  const other = { assetid: OTHER_TRUCK }
  const more = {
    entries: [
      ...logOf('off 0-7', [], { assetid: 0 }),
      ...logOf('on 7-8, drive 8-10, on 10-11', [1000, 1000, 1120]),
      ...logOf('on 11-12, drive 12-13, on 13-14', [500, 500, 540], other),
      ...logOf('drive 14-15, off 15-24', [1120, 1150]),
    ],
    malfunctions: [{ diagcode: 3, eventcode: 'R', rectime: NOW, odometer: 9, enginehours: '1.5', ...other }],
    engineVins: new Map([[OTHER_TRUCK, '1XKENGINE']]),
  }
  expect(segment('CMV List:', more)).toEqual([
    ['1', 'Truck 118 ', '1XKYDP9X1KJ253118'],
    ['2', '119', '1XKENGINE'],
  ])
  // The time before he took any truck counts for the first one. Back in it at 1120 he has 1120 -
  // 1000 = 120 miles, so the 40 of the other truck aren't mixed in.
  const [trucks, miles] = [13, 8].map((place) => column(events(more), place).join(' '))
  expect([trucks, miles]).toEqual(['1 1 1 1 2 2 2 1 1', '0 0 0 120 0 0 40 120 150'])
  // Records are grouped by truck and not by time: the first truck has one pair from 07:59 to
  // 15:00, although he drove the other in between.
  expect(column(power(more), 1, 2, 4, 5, 9, 10)).toEqual([
    '1 1 075900 1000 1 1XKYDP9X1KJ253118',
    '2 3 150000 1150 1 1XKYDP9X1KJ253118',
    '3 1 115900 500 2 1XKENGINE',
    '4 3 130000 540 2 1XKENGINE',
  ])
  expect(column(segment('Malfunctions and Data Diagnostic Events:', more), 2, 3, 5, 8)).toEqual([
    '3 R 140509 2',
  ])
})

test.each([
  { when: 'his log names none', RouteTractorID: OTHER_TRUCK, lists: ['1 119'] },
  { when: 'nobody names any', RouteTractorID: 0, lists: ['1 NOCMV'] },
])('the truck that a driver declared, when $when', ({ RouteTractorID, lists }) => {
  const more = {
    entries: logOf('off 0-24', [], { assetid: 0 }),
    summaries: [summary(DAY, { RouteTractorID })],
  }
  expect(column(segment('CMV List:', more), 1, 2)).toEqual(lists)
  expect(column(events(more), 13)).toEqual(['1'])
})

// A usable VIN from the engine wins over the typed one. The typed one gets a minus, unless it is
// the VIN that the truck is listed with anyway.
test.each([
  { told: '1XKENGINE', typed: '1XKTYPED', says: '1XKENGINE' },
  { told: 'KVD0000', typed: '1XKTYPED', says: '-1XKTYPED' },
  { told: '', typed: '1XKYDP9X1KJ253118', says: '1XKYDP9X1KJ253118' },
])('the VIN that the engine tells as "$told" and the driver as "$typed"', ({ told, typed, says }) => {
  const more = {
    engineVins: new Map([[TRUCK, told]]),
    summaries: [summary(DAY, { DriverEnteredVIN: typed })],
  }
  // Header and vehicle list must name the same VIN.
  expect([header(more)[2][1], segment('CMV List:', more)[0][2]]).toEqual([says, says])
})

test('colleagues who drove the truck are listed, and the events are the driver’s', () => {
  // The event's last checked field is the driver's line in the user list. It is 2 here because the
  // colleague comes first.
  const more = { summaries: [summary(DAY, { PeopleForAsset: [7, 1] })], people: new Map([[7, 'Ann Lee']]) }
  expect(column(segment('User List:', more), 1, 3, 4)).toEqual(['1 Lee Ann', '2 Doe John'])
  expect(events(more)[0][13]).toBe('2')
})

test('a drive under the agriculture exemption is off duty, and the file says so', () => {
  setConfigID('SHORT_HAUL_150_AG_EXCEPTION', 1)
  const reason = '|Agriculture Exemption 395.1(k)|'
  const more = { entries: logOf('drive 0-1, violation 1-2', [], { reason }) }
  // The setting is on only while `logOf` builds the entries. The conversion below runs with it off
  // and must still find the exemption in them.
  setConfigID('SHORT_HAUL_150_AG_EXCEPTION', 0)
  expect(column(events(more), 3, 4, 5)[0]).toBe('2 1 1')
  expect(convert(eldData(more), NOW).foundAg).toBe(1)
})

// The engine starts a minute before the drive: 7:45 gives 07:44. A drive that begins 20 seconds
// after midnight is held at 00:00, as the minute before belongs to another day. The shutdown takes
// time and odometer of the entry after the drive, so personal conveyance from 8 to 9 doesn't delay
// it.
test.each([
  {
    day: 'ends at a stop',
    entries: logOf('off 0-7:30, on 7:30-7:45, drive 7:45-9:30, on 9:30-18, off 18-20', [0, 0, 1000, 1120]),
    says: ['1 1 061026 074400 1000', '2 3 061026 093000 1120'],
  },
  {
    day: 'begins at the wheel',
    entries: logOf('drive 0-2, off 2-24', [1000, 1120]).map((entry, place) =>
      place === 0 ? { ...entry, startTime: DAY + 20_000 } : entry,
    ),
    says: ['1 1 061026 000000 1000', '2 3 061026 020000 1120'],
  },
  {
    day: 'ends in personal conveyance',
    entries: logOf('drive 6-8, pc 8-9', [1000, 1120]),
    says: ['1 1 061026 055900 1000', '2 3 061026 080000 1120'],
  },
  { day: 'has no drive', entries: logOf('on 0-24', [1000]), says: [] },
])('the engine of a day that $day', ({ entries, says }) => {
  expect(column(power({ entries }), 1, 2, 3, 4, 5)).toEqual(says)
})

/**
 * The hyphen in the VIN is deliberate: the drive must still be matched to the truck, whose VIN is
 * listed without one.
 */
const drive = {
  ...{ startTime: at('3'), endTime: at('4'), way: 60, DRIVEDAY: DAY, assetid: TRUCK, isInLog: true },
  ...{ lat: '37.08', lon: '-94.51', vin: '1XKYDP9X-1KJ253118' },
}

// Engine hours are the difference of two records, 12 - 10 = 2.0. A drive that starts before the
// truck's first record uses that record. If the earlier record has no odometer, the miles are 0
// although `way` says 60. A latitude of 0 turns both coordinates into E.
test.each([
  { what: 'his truck', drives: [drive], says: ['1 030000 60 2.0 37.08 -94.51'] },
  {
    what: 'a truck that tells only since then',
    drives: [{ ...drive, startTime: at('2') }],
    says: ['1 020000 60 2.0 37.08 -94.51'],
  },
  { what: 'no known place', drives: [{ ...drive, lat: '0' }], says: ['1 030000 60 2.0 E E'] },
  { what: 'no known odometer', drives: [drive], begin: '900,80', says: ['1 030000 0 0.0 37.08 -94.51'] },
  { what: 'another truck', drives: [{ ...drive, vin: '1XKYDP9X1KJ253119' }], says: [] },
  {
    what: 'a truck that he did not have that day',
    drives: [{ ...drive, DRIVEDAY: dayDelta(DAY, -1) }],
    manifest: { [dayDelta(DAY, -1)]: { RouteTracktorID: OTHER_TRUCK } as Manifest },
    says: [],
  },
])('driving of $what that no log explains', ({ drives, begin = '900,80,1000,10', manifest = {}, says }) => {
  const record = (clock: string, iosixstr: string) => ({
    assetid: TRUCK,
    transtime: at(clock),
    vin: '',
    iosixstr,
  })
  const history = new Map([[TRUCK, [record('2:59', begin), record('4', '900,80,1097,12')]]])
  const found = segment('Unidentified Driver Profile Records:', { unidentified: drives, manifest, history })
  expect(column(found, 1, 7, 8, 9, 10, 11)).toEqual(says)
})

test('where the file lists no truck, unidentified driving is of the line that says so', () => {
  // The route names no truck, but its typed VIN is that of the drive.
  const route = { tractorId: 0, driverEnteredVin: drive.vin, odometer: 0 }
  const more = { summaries: [], entries: [], unidentified: [drive], route }
  expect(column(segment('Unidentified Driver Profile Records:', more), 13)).toEqual(['1'])
  expect(segment('CMV List:', more)).toEqual([['1', 'NOCMV', '']])
})

// The time of a certification is the one noted on this phone or the summary's, and otherwise the
// start of the entry itself, which gives midnight for the first day. The second day has both an
// entry and a note, and must appear once.
test('a certified day that came from the server counts beside one that this phone has noted', () => {
  const [first, second] = [dayDelta(DAY, -2), dayDelta(DAY, -1)]
  const certified = [first, second, DAY].flatMap((logDate) =>
    logOf('cert 0-24').map((entry) => ({ ...entry, logDate, startTime: logDate })),
  )
  const more = {
    firstDay: first,
    entries: certified,
    summaries: [summary(DAY, { CertDateTime: at('20') }), summary(second), summary(first)],
    certifications: [{ eventTime: at('6'), logDate: second, assetid: TRUCK }],
  }
  expect(column(segment("Driver's Certification/Recertification Actions:", more), 1, 3, 4, 5)).toEqual([
    '1 060826 000000 060826',
    '2 061026 060000 060926',
    '3 061026 200000 061026',
  ])
})

// For 'D12-345-678' the digits end in 78 and add up to 36. A single digit gives xx, but still
// counts in the sum. Dots and slash become underscores, and C200D1 is filled up to nine characters
// with zeros.
test.each([
  { name: 'John Doe', license: 'D12-345-678', file: 'Doe__7836061026-C200D1000.txt' },
  { name: 'John ../x', license: 'D1', file: '___x_xx01061026-C200D1000.txt' },
  { name: '', license: '', file: '_____xx00061026-C200D1000.txt' },
])('the file of $name is called $file', ({ name, license, file }) => {
  expect(convert(eldData({ driver: { ...eldData().driver, name, license } }), NOW).outFile).toBe(file)
})
