/*
 * Turns the day records of a driver's log into one text for a receipt printer, with font commands
 * mixed into it. `printedLog` writes the opening and joins the text of each day. `dayText` builds
 * a day from header, recap, remarks and duty lines, then adds inspections, fuel and events if the
 * day has them. Fonts are a shared state of the paper: a part prints in whatever font the text
 * before it set last, so the order of the parts matters. Odometers are converted from miles only
 * here, while the text is made.
 */
import { getTimeZoneShortName } from '../../config/facts/homeTerminal.ts'
import { convertOdometerToCountry, getDistText, getMetricMultiplier } from '../../config/facts/measures.ts'
import { getVehicleType, isAlbertaRules, ShowViolationRoadside } from '../../config/facts/ruleChoices.ts'
import { build } from '../../core/build.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import type { DayEvent } from '../../elog/day/dayEvents.ts'
import { APP_EVENT, LOG_EDIT, MALFUNCTION, MANIFEST_EDIT } from '../../elog/events/eldEvents.ts'
import { countryFilterNotes } from '../../elog/rows/notes.ts'
import { getStatusDesc } from '../../elog/rows/status.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import type { FuelItem, LogItem } from '../../records/log/eLogData.ts'
import type { cycleRecap } from '../view/cycle.ts'
import { type DayRecord, placeOf, type RecordInspection } from '../view/dayRecord.ts'
import { kindOf, malfunctionsOf, moveOf, unidentifiedDrives } from '../view/facts.ts'
import { odometersOf, truckNames } from '../view/odometerTexts.ts'

/** Commands of the printer that choose a font. The wide one has 32 characters in a line. */
const WIDE = '\x1bM0'
/**
 * Used for the tables, whose lines outgrow the wide font: the heading of the duty log alone has 35
 * characters.
 */
const NARROW = '\x1bM1'
/**
 * Exactly one line of the wide font. Longer, it would wrap.
 */
const LINE = '-'.repeat(32)
const DOUBLE_LINE = '='.repeat(32)

type PastDays = ReturnType<typeof cycleRecap>['cycleHoursRemainingPastDays']

/** The text that is printed for these days. `isAOBRD`: the day on the officer's screen is an AOBRD day. */
export function printedLog(days: DayRecord[], isAOBRD: boolean, pastDays: PastDays): string {
  // Taken once from the day on screen, so all printed days carry the same label, whatever each of
  // them was recorded with.
  const kind = kindOf(isAOBRD)
  // The font command comes first because the header of the first day sets none itself.
  const start = `${WIDE}${'START LOG '.padEnd(32, '-')}\n\n${isAOBRD ? 'AOBRD' : 'ELD'}\n`
  return start + days.map((day) => dayText(day, kind, pastDays)).join('')
}

function dayText(day: DayRecord, kind: string, pastDays: PastDays): string {
  const { Inspections, eventsToday, LogID } = day
  const { fuelItems } = day.log
  // Each day ends in the wide font, and the header of the next day relies on that. WIDE stands
  // outside the sections, so the font is also reset when a section is left out.
  return [
    lines(DOUBLE_LINE, ...header(day, kind), '', ...recap(pastDays), '', 'Remarks', LINE, ...remarks(day)),
    lines('', 'Duty Log', LINE, `${NARROW}TIME     TYPE     ODOMETER LOCATION`, ...dutyLines(day)),
    WIDE,
    section('Inspection Log', Inspections, [
      `${NARROW}ASSET                    TIME     DEFECTS`,
      'LOCATION                 ODOMETER',
      ...Inspections.flatMap(inspectionLines),
    ]),
    WIDE,
    section('Fuel Log', fuelItems, [
      `${NARROW}ASSET   ODOMETER  TIME  LOCATION`,
      ...fuelItems.map(fuelLine(day.nameOf)),
    ]),
    section('Event Log', eventsToday, eventsToday.flatMap(eventLines), NARROW),
    WIDE,
    lines('', `Log# ${LogID}`, '', 'END LOG '.padEnd(32, '-'), '', ''),
  ].join('')
}

/**
 * Each text ends with a line break, the last one too, so the parts can be joined without a
 * separator. An empty text gives a blank line.
 */
const lines = (...texts: string[]) => texts.map((text) => `${text}\n`).join('')

/** Empty without entries, so that the paper has no heading without a list. */
const section = (title: string, entries: unknown[], content: string[], font = '') =>
  entries.length === 0 ? '' : lines('', '', title, LINE) + font + lines(...content)

const orNone = (text: string) => text || 'None'

/**
 * Texts that may be empty go through `orNone`, so their label never stands alone. The en dash
 * between odometers becomes a plain hyphen.
 */
function header(day: DayRecord, kind: string): string[] {
  return [
    `Record Date: ${formatDate(day.day, 'MM/DD/YYYY')}`,
    `DOT #: ${carrier.DOTNum}`,
    `DL#/State: ${cleanReason(carrier.DriversLicense)}`,
    `${kind} ID: ${build.productCode}`,
    `Trailer: ${day.routeTrailerName}`,
    '',
    `Time Zone: ${getTimeZoneShortName()}`,
    `Driver: ${lte.driverName}`,
    `Co-Driver: ${orNone(day.CoDriverName)}`,
    `${kind} Manufacturer: Tessarin Labs`,
    `${build.passenger ? 'Manifest' : 'Shipping'} Documents: ${orNone(day.RouteTrackingID)}`,
    '',
    '24 Period Start: Midnight',
    `Driver ID: ${day.DriverID}`,
    `Co-Driver ID: ${day.CoDriverID}`,
    `Truck: ${day.routeTractorName}`,
    `Plate: ${day.routeTruckLicense}`,
    `Unidentified Records: ${unidentifiedDrives(day)}`,
    `Malfunctions/Diagnostics: ${malfunctionsOf(day)}`,
    '',
    `Carrier: ${day.CompanyName}`,
    `Odometer: ${orNone(odometersOf(day, convertOdometerToCountry).replaceAll(' – ', '-'))}`,
    `${getDistText('capital')} today: ${day.eLogDist}`,
    `Exempt: ${day.exemption}`,
    `Carrier Address: ${carrier.CompanyAddress} ${carrier.CompanyCity}, ${carrier.CompanyState} ${carrier.CompanyZip}`,
    `Main Terminal: ${carrier.TerminalAddress} ${carrier.TerminalCity}, ${carrier.TerminalState} ${carrier.TerminalZip}`,
    '',
    `Current Location: ${day.place}`,
    'File Comments: None',
    `Print/Dispaly Date: ${formatDate(Date.now(), 'MM/DD/YYYY')}`,
  ]
}

const place = ({ city, state }: { city: string; state: string }) => `${city}, ${state}`

/**
 * Under the Alberta rules only the heading is dropped. The days themselves are still listed.
 */
const recap = (pastDays: PastDays) => [
  ...(isAlbertaRules() ? [] : ['On Duty Recap', LINE]),
  ...pastDays.map(({ logDate, totalOnDuty }) => `${formatDate(logDate, 'MM/DD')} - ${totalOnDuty}`),
]

/**
 * "None" means that the setting hides violations. If it shows them and none has a reason, nothing
 * stands below the heading.
 */
function remarks({ log }: DayRecord): string[] {
  if (!ShowViolationRoadside()) return ['   None']
  return log.violations
    .filter(({ reason }) => reason)
    .map(({ startViolation, reason }) => `${formatDate(startViolation, 'hh:mm AM')}: ${reason}`)
}

/** At least one blank stands between two columns, however long the text is. */
const padded = (text: string, width: number) => `${text} `.padEnd(width)
/** From miles to the driver's unit. */
const shown = (odometer: number | null) =>
  odometer ? String(Math.round(odometer * getMetricMultiplier())) : ''

/**
 * The three widths of 9 match the heading: "TIME", "TYPE" and "ODOMETER" start at columns 0, 9 and
 * 18, and the place at 27. An odometer of null or 0 leaves its column blank.
 */
const dutyLine = (item: LogItem) =>
  padded(formatDate(item.startTime, 'hh:mm AM'), 9) +
  padded(getStatusDesc(item.status) ?? '', 9) +
  padded(shown(item.odometer), 9) +
  place(item)

/** One line for each duty. On a day with several trucks, a truck's name stands above its first duty. */
function dutyLines(day: DayRecord): string[] {
  const truckOf = truckNames(day)
  const { items } = day.log
  return items.flatMap((item, index) => {
    const truck = truckOf(item)
    // Compares with the duty just before, not with all earlier ones: a driver who goes from one
    // truck to another and back gets three truck lines.
    const isSame = index > 0 && truckOf(items[index - 1]) === truck
    // Splitting an empty note gives one empty text. The filter drops it, and a missing move, so
    // that no blank line is printed.
    const notes = [moveOf(item), ...countryFilterNotes(item).split('\n')].filter(Boolean)
    return [
      ...(truck && !isSame ? [`Truck: ${truck}`] : []),
      dutyLine(item),
      ...notes.map((note) => padded('', 9) + note),
    ]
  })
}

/**
 * By the status of the inspection. The vehicle is a function because its type depends on settings,
 * which must be read when printing and not when the module loads.
 */
const INSPECTED: Record<number, [trip: string, vehicle: () => string]> = {
  6: ['Pre-T', getVehicleType],
  101: ['Pre-T', getVehicleType],
  7: ['Post-T', getVehicleType],
  102: ['Post-T', getVehicleType],
  8: ['Pre-T', () => 'Trailer'],
  9: ['Post-T', () => 'Trailer'],
}

/** "Pre-T Tractor-118", but "Pre-T Trailer 5302". */
function inspected({ status, AssetName }: RecordInspection): string {
  // The status must be a key of `INSPECTED`: any other throws here, and the whole printout breaks
  // off.
  const [trip, vehicle] = INSPECTED[status]
  // The match is case-sensitive and knows only these two words, so "Truck 118" passes on and
  // becomes "Pre-T Tractor-Truck 118".
  if (/Tractor|Trailer/.test(AssetName)) return `${trip} ${AssetName}`
  // Without a name the filter also saves the hyphen: "Pre-T Trailer".
  return [`${trip} ${vehicle()}`, AssetName].filter(Boolean).join('-')
}

function inspectionLines(made: RecordInspection): string[] {
  // Drops one leading zero: 07:15 becomes 7:15, and 00:05 becomes 0:05.
  const time = formatDate(made.inspectionTime, 'HH:mm').replace(/^0/, '')
  // Two lines under a heading of two lines. 24 characters and a blank put time and odometer at
  // column 25, as in the heading.
  return [
    `${padded(inspected(made), 24)} ${padded(time, 9)}   ${made.defects}`,
    `${padded(placeOf(made), 24)} ${shown(made.odometer)}`,
  ]
}

/**
 * Takes the day's lookup of names first, and then serves as the callback for its items. "Truck
 * 118" with its blank needs 10 characters instead of 8, so the rest of that line moves two to the
 * right.
 */
const fuelLine = (nameOf: DayRecord['nameOf']) => (item: FuelItem) =>
  padded(nameOf(item.assetid ?? 0), 8) +
  padded(shown(item.odometer), 10) +
  padded(formatDate(item.startTime, 'HH:mm'), 6) +
  place(item)

/**
 * Types that aren't listed here are printed as "General".
 */
const EVENTS: Record<number, string> = {
  [MALFUNCTION]: 'System Log',
  [LOG_EDIT]: 'Driver HOS Edit',
  [MANIFEST_EDIT]: 'Driver Manifest Edit',
  [APP_EVENT]: 'System Event',
}

/**
 * Null, an empty text and anything that isn't a number become 0.00.
 */
const degrees = (text: string | null) => (Number(text) || 0).toFixed(2)

const eventLines = ({ type, msg, eventTime, lat, lon }: DayEvent) => [
  `${EVENTS[type] ?? 'General'}, ${msg}`,
  `   TIME: ${formatDate(eventTime, 'HH:mm')}, LOCATION: ${degrees(lat)}, ${degrees(lon)}`,
]
