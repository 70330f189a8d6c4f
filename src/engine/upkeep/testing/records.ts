// For tests: stored engine records, written by hand.
import { db } from '../../../config/db.ts'
import { getPeopleID } from '../../../config/signIn.ts'
import { MINUTE } from '../../../core/text/units.ts'
import { at, DAY } from '../../../elog/testing/testLog.ts'
import type { PeriodicRow } from '../../../records/rows/engine/periodic.ts'

export const TRUCK = 118

type Values = {
  kmh?: number
  km?: number
  hours?: number
  lat?: number
  lon?: number
  seconds?: number
  number?: number
}

export function recordAt(transtime: number, given: Values & Partial<PeriodicRow> = {}) {
  const {
    kmh = 88,
    km = 160_934.4,
    hours = 5120.5,
    lat = 37.08,
    lon = -94.51,
    seconds = 1_781_092_805,
    number = 417,
    ...row
  } = given
  return {
    peopleid: getPeopleID(),
    assetid: TRUCK,
    histtime: transtime,
    transtime,
    recordtime: transtime,
    iosixstr: [1250, kmh, km, hours, lat, lon, 87, 90, 9, 310, 0.9, seconds, number].join(),
    firmware: '312',
    vin: 'VIN',
    ...row,
  }
}

/** "10-10:20, 10:27": the fifth second of each of these minutes, the last one too. */
export const minutesOf = (text: string, day = DAY) =>
  text.split(', ').flatMap((part) => {
    const [from, to = from] = part.split('-').map((clock) => at(clock, day))
    return Array.from({ length: (to - from) / MINUTE + 1 }, (_, minute) => from + minute * MINUTE + 5000)
  })

export const recordsOf = (text: string, given?: Parameters<typeof recordAt>[1], day = DAY) =>
  minutesOf(text, day).map((time) => recordAt(time, given))

export const storeRecords = (records: ReturnType<typeof recordAt>[]) =>
  db.transact(
    records.map((row) => ({
      sql: `INSERT INTO periodic (${Object.keys(row)}) VALUES (${Object.keys(row).fill('?')})`,
      values: Object.values(row),
    })),
  )

export const notes = async (beginning: string) =>
  (await db.read<{ msg: string }>('SELECT msg FROM eventlog ORDER BY rowid'))
    .map(({ msg }) => msg)
    .filter((msg) => msg.startsWith(beginning))
