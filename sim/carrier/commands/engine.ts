// What the engine device and the app recorded, in lines. A line with a wrong form is neither stored nor acknowledged.
import {
  GET_PERIODIC_DRIVING,
  SEND_ECU_DATA,
  SEND_ENGINE_DATA,
  SEND_EVENTLOG_DATA,
  SEND_PERIODIC_DATA,
} from '../../../src/core/commands.ts'
import { DAY_UNIX } from '../../../src/core/text/units.ts'
import { type Handler, numberOf, type Visit } from '../call.ts'
import { COMPANY } from '../company.ts'
import type { Holdings, Row } from '../holdings.ts'
import type { LogRow } from '../logRow.ts'

const keysHeld = new WeakMap<Row[], Set<string>>()

/** Keeps a record once, however often it is sent. There may be months of them, so a set of keys saves the search. */
function add(carrier: Holdings, kind: string, key: string, row: Row): void {
  carrier.received[kind] ??= []
  const held = carrier.received[kind]
  const keys = keysHeld.get(held) ?? new Set()
  keysHeld.set(held, keys)
  if (!keys.has(key)) held.push(row)
  keys.add(key)
}

type Line = Row & { RECORDTIME: number }

/** A request brings many lines. The reply names the record times of those that were stored. */
const lines =
  (kind: string, read: (line: string) => Line | undefined): Handler =>
  ({ fields, carrier }) => {
    const { PEOPLEID, ASSETID, FOB_ID, DATAREC } = fields
    const RECORDTIME = (Array.isArray(DATAREC) ? DATAREC.map(String) : []).map((line) => {
      const record = read(line)
      if (record) add(carrier, kind, line, { PEOPLEID, ASSETID, FOB_ID, ...record, line })
      return record?.RECORDTIME ?? ''
    })
    return { RECORDTIME }
  }

function transition(line: string): Line | undefined {
  const [time, vin, type, asset, , , at, ...stream] = line.split('|')
  if (stream.length === 0) return undefined
  const record = {
    vin,
    type: numberOf(type),
    asset: numberOf(asset),
    at: numberOf(at),
    stream: stream.join('|'),
  }
  return { RECORDTIME: numberOf(time), ...record }
}

function event(line: string): Line | undefined {
  const parts = line.split(',')
  if (parts.length !== 8) return undefined
  const [person, time, , , type, message, base64, day] = parts
  const detail = Buffer.from(base64, 'base64').toString('latin1')
  const record = { person: numberOf(person), type: numberOf(type), message, detail, day: numberOf(day) }
  return { RECORDTIME: numberOf(time), ...record }
}

/** Five fields of the app's, then the device's own, then one more of the app's. */
function periodicRecord(line: string): Line | undefined {
  const [time, , asset, at, vin, ...rest] = line.split(',')
  if (rest.length < 2) return undefined
  return {
    RECORDTIME: numberOf(time),
    asset: numberOf(asset),
    at: numberOf(at),
    vin,
    values: rest.slice(0, -1),
    maker: rest.at(-1),
  }
}

const TAKEN = { S: '11,' }
const NOT_TAKEN = { S: '0,' }

/** A block of samples. Its header tells whose it is, and when and where it began. Each sample counts from there. */
function takeSamples({ fields, carrier }: Visit): Row {
  const header = String(fields.K).split(',').map(Number)
  const samples = String(fields.R)
    .split('|')
    .map((line) => line.split(',').map(Number))
  const [, , company, person, asset, start, lat, lon] = header
  const isWhole = header.length === 10 && samples.every(({ length }) => length === 5)
  if (!isWhole || company !== COMPANY.CompanyID) return NOT_TAKEN

  const degrees = (from: number, millionths: number) => Number((from - millionths / 1e6).toFixed(6))
  for (const [seconds, south, west, kph, rpm] of samples) {
    const at = start + seconds * 1000
    const sample = { person, asset, at, lat: degrees(lat, south), lon: degrees(lon, west), kph, rpm }
    add(carrier, 'engineSamples', JSON.stringify(sample), sample)
  }
  return TAKEN
}

/** The duties in which a driver moves the truck: driving, yard move and personal conveyance. */
const AT_THE_WHEEL = [2, 21, 22]

/** The driver whose log has him in that truck at that time; 0 for nobody. */
function driverOf({ logs }: Holdings, { asset, at }: Row): string {
  const explains = ({ ASSETID, DUTYSTATUS, STARTTIME, ENDTIME }: LogRow) =>
    ASSETID === asset &&
    AT_THE_WHEEL.includes(DUTYSTATUS) &&
    STARTTIME <= numberOf(at) &&
    numberOf(at) < ENDTIME
  return Object.entries(logs).find(([, log]) => log.some(explains))?.[0] ?? '0'
}

/** A truck's records of one day, whoever sent them. Only those in which it moved, unless the phone wants all. */
const recordsOfTruck: Handler = ({ fields, carrier }) => {
  const day = numberOf(fields.DRIVINGDATE)
  const valuesOf = (row: Row) => (row.values as string[]).slice(0, 6)
  const records = (carrier.received.engineRecords ?? [])
    .filter(
      ({ asset, at }) => asset === fields.ASSETID && numberOf(at) >= day && numberOf(at) < day + DAY_UNIX,
    )
    .filter((row) => fields.GETALLRECORDS === 1 || numberOf(valuesOf(row)[1]) > 0)
  const lineOf = (row: Row) =>
    `${[row.PEOPLEID, row.at, ...valuesOf(row), driverOf(carrier, row), row.maker]}\r`
  return { PERIODIC: records.map(lineOf).join(''), VIN: records[0]?.vin ?? '' }
}

/** Need no sign-in. */
export const OPEN_ENGINE: Record<number, Handler<Visit>> = { [SEND_ECU_DATA]: takeSamples }

export const ENGINE_COMMANDS: Record<number, Handler> = {
  [GET_PERIODIC_DRIVING]: recordsOfTruck,
  [SEND_ENGINE_DATA]: lines('engineEvents', transition),
  [SEND_EVENTLOG_DATA]: lines('events', event),
  [SEND_PERIODIC_DATA]: lines('engineRecords', periodicRecord),
}
