// For tests: a device's lines written by hand, and a connection that notes what the app writes.
import { db } from '../../config/db.ts'
import { linkOpened } from '../../records/engine/engineHeard.ts'
import type { DeviceLine } from '../deviceLine.ts'
import { beginDeviceRecords, onDataProcess } from '../deviceText.ts'

export const VIN = '1XKYDP9X1KJ253118'

export function openWire(road: DeviceLine['road'] = 'Bluetooth LE') {
  const written: string[] = []
  const line: DeviceLine = { road, write: async (command) => written.push(command) > 0 }
  beginDeviceRecords()
  linkOpened(road)
  return {
    line,
    written,
    /** What the app has written, without its signs of life. */
    commands: () => written.filter((command) => command !== 'W'),
    says: (...texts: string[]) => onDataProcess(line, texts.map((text) => `${text}\r\n`).join('')),
  }
}

/** The live line of a truck that stands in the yard with its engine running. The device's clock is right. */
export function liveLine(news: Record<string, string | number> = {}): string {
  const [year, month, day, ...clock] = new Date(Number(news.at ?? Date.now())).toISOString().split(/\D/)
  const { ignition = 1, vin = VIN, rpm = 900, kmh = 0, km = '160934.4', hours = '5120.53' } = news
  const { lat = '37.084', lon = '-94.513', firmware = 312 } = news
  const { date = `${month}/${day}/${year.slice(2)}`, time = clock.slice(0, 3).join(':') } = news
  return `Data: ${[ignition, vin, rpm, kmh, km, 0, hours, 0, 14.1, date, time, lat, lon, kmh, 90, 9, 310, 0.9, 417, firmware]}`
}

export const periodicLine = (number: number, seconds: number, { rpm = 1250, kmh = 88 } = {}) =>
  `Record: Periodic,${rpm},${kmh},${160_000 + number}.5,5120.55,37.08,-94.51,87,90,9,310,0.9,${seconds},${number}`

export const engineLine = (kind: string, number: number, seconds: number) =>
  `Record: ${kind},${VIN},160000.5,${number},${seconds},${number}`

export async function column<Value = string>(name: string, table: string): Promise<Value[]> {
  const rows = await db.read<{ value: Value }>(`SELECT ${name} AS value FROM ${table} ORDER BY rowid`)
  return rows.map(({ value }) => value)
}
