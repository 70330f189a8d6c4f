// A group of stored records tells of one moment: the first names truck and ignition, the others a value each.
import { singleHexVal } from '../../../core/bytes/bytes.ts'
import { instantOf } from '../../../core/time/clock.ts'
import { storedTimeOf, TIME_BYTES } from '../deviceTime.ts'
import { MILES_PER_COUNT, number } from '../messages.ts'
import { isHeadRecord } from './dump.ts'

export type HistRow = {
  /** 0 J1939, 1 J1708; empty when the group held neither. */
  plugintype: 0 | 1 | ''
  vin: string
  /** As the device counts it. -1, here and below: not told. */
  speed: number
  /** In miles. */
  odometer: number
  dist: number
  ignition: number
  obdtime: number
}

const STAR = 0x2a
const STATUS = 9
const NOT_TOLD = -1
/** An earlier time comes from a clock that was never set. */
const firstDay = () => instantOf({ year: 2016, month: 10, day: 9 })

export function groupsOf(records: Uint8Array[]): Uint8Array[][] {
  const groups: Uint8Array[][] = []
  for (const record of records) {
    if (isHeadRecord(record) || groups.length === 0) groups.push([])
    groups.at(-1)!.push(record)
  }
  return groups
}

/** Undefined for a group without a time that can be right. */
export function rowOf(group: Uint8Array[], now: number): HistRow | undefined {
  const [first] = group
  const star = first.indexOf(STAR)
  const row: HistRow = {
    plugintype: '',
    vin: star < 0 ? '' : String.fromCharCode(...first.subarray(1, star)),
    speed: NOT_TOLD,
    odometer: NOT_TOLD,
    dist: NOT_TOLD,
    ignition:
      star >= 0 && first[star + 1] === STATUS && first.length > star + 6 ? first[star + 6] & 1 : NOT_TOLD,
    obdtime: 0,
  }
  for (const record of group) {
    if (!row.obdtime) {
      const time = record.subarray(-TIME_BYTES)
      if (record.length < TIME_BYTES || time.subarray(3).includes(0xff)) continue
      const at = storedTimeOf(time)
      if (at >= firstDay() && at <= now) row.obdtime = at
    }
    Object.assign(row, valuesOf(record))
  }
  return row.obdtime ? row : undefined
}

type Values = Partial<HistRow>

/** By the kind of the message (1: J1708, 3: J1939) and its number on the bus. */
const VALUES: Partial<Record<string, (data: Uint8Array) => Values>> = {
  '3 C1FE': (data) => distance(data, MILES_PER_COUNT),
  '3 F1FE': (data) => speed(data, 2),
  '1 F500': (data) => distance(data, 0.1),
  '1 5400': (data) => speed(data, 1),
}

function valuesOf(record: Uint8Array): Values {
  const at = record.indexOf(STAR) + 1
  const kind = record[at]
  if (at === 0 || (kind !== 1 && kind !== 3)) return {}
  const name = Array.from(record.subarray(at + 1, at + 3), singleHexVal).join('')
  const data = record.subarray(at + 5, Math.max(record.length - TIME_BYTES, at + 5))
  return { plugintype: kind === 3 ? 0 : 1, ...VALUES[`${kind} ${name}`]?.(data) }
}

function distance(data: Uint8Array, miles: number): Values {
  const dist = number(data, 0, 4)
  return dist === undefined ? {} : { dist, odometer: Math.round(dist * miles) }
}

function speed(data: Uint8Array, size: number): Values {
  const value = number(data, 0, size)
  return value === undefined ? {} : { speed: value }
}
