import { build } from '../../core/build.ts'
import { convertToEventTime } from '../../core/eldValues.ts'
import { offsetAt } from '../../core/time/clock.ts'
import { convertToEventDate, type Field } from '../lines/fields.ts'
import { withoutCommas } from '../lines/plainText.ts'
import { DUTIES_AND_MOVES, entriesOf } from '../load/dutyEntries.ts'
import { newestReading } from '../load/engineHistory.ts'
import type { EldFileData } from '../load/load.ts'
import { jurisdictionOf } from './jurisdiction.ts'
import { coDriversName, splitName } from './names.ts'
import { presentCmv, shippingDocument, trailerNumbers } from './vehicles.ts'

/** The cycles of seven days: 60 hours, Canada's first, and that of Texas. */
const SEVEN_DAYS = [1, 3, 7]

/** The header's lines in their order. The keys are names for the device's log. */
export const HEADER_LINES: Record<string, (data: EldFileData, now: number) => Field[]> = {
  'driver line': driverLine,
  'co driver line': coDriverLine,
  'tractor line': tractorLine,
  'company line': companyLine,
  'shipping doc line': shippingLine,
  'date time odometer hours line': placeLine,
  'eld registration line': eldLine,
}

function driverLine({ driver, company }: EldFileData): Field[] {
  const { last, first } = splitName(driver.name)
  const [number] = driver.license.split(' ')
  return [last, first, driver.email, jurisdictionOf(driver.license, company.state), number || 'NOLICENSE']
}

/** The last field is the co-driver's user name. Only in the lite edition it isn't his e-mail address. */
function coDriverLine({ coDriver }: EldFileData): Field[] {
  const { last, first } = coDriversName(coDriver.name)
  return [last, first, build.liteVer ? `${first}${last}` : coDriver.email]
}

function tractorLine(data: EldFileData): Field[] {
  const { name, vin } = presentCmv(data)
  return [name || 'NOCMV', vin, trailerNumbers(data)]
}

function companyLine({ company, driver }: EldFileData, now: number): Field[] {
  const offset = String(Math.abs(offsetAt(now))).padStart(2, '0')
  const days = SEVEN_DAYS.includes(driver.cycle) ? 7 : 8
  // 000000: the log's day begins at midnight (HHMMSS).
  return [company.dotNumber || 'NODOTNUMBER', company.name, days, '000000', offset]
}

function shippingLine(data: EldFileData): Field[] {
  const documents = new Set(data.summaries.map(({ RouteTrackingID }) => shippingDocument(RouteTrackingID)))
  const joined = withoutCommas([...documents].filter(Boolean).join(' '))
    .replaceAll('NULL ', '')
    .replaceAll(' NULL', '')
    .trim()
    .slice(0, 40)
    .trimEnd()
  return [joined && joined !== 'NULL' ? joined : 'MISSING', data.isExempt ? 'E' : '0']
}

function placeLine(data: EldFileData, now: number): Field[] {
  const { entries, ends, firstDay, lastDay, position, route, history } = data
  const last = entriesOf(entries, DUTIES_AND_MOVES, firstDay, lastDay).at(-1)
  const { lat, lon } = [ends.get(lastDay), last].find((at) => at?.lat || at?.lon) ?? position
  const { engineHours } = newestReading(history, presentCmv(data).assetid)
  return [
    convertToEventDate(now),
    convertToEventTime(now),
    lat.toFixed(2),
    lon.toFixed(2),
    route.odometer,
    engineHours?.toFixed(1) ?? 0,
  ]
}

function eldLine({ authentication, comment }: EldFileData): Field[] {
  return [build.productRegistrationID, build.productCode, authentication, comment]
}
