// When the driver has crossed a border of his route, the log tells it, and the rules of the country that he enters apply.
import { configNumber } from '../../config/settings.ts'
import { CANADIAN_RULES, type RuleCountry, US_RULES } from '../../core/cycles.ts'
import { record } from '../../core/record.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { roundLastMin, todayMidnight } from '../../core/time/clock.ts'
import { isDue } from '../../core/time/timeSince.ts'
import { changeDay, NO_CHANGE, readDay } from '../../elog/changeDay.ts'
import { isAt, isDutyRow, type Span } from '../../elog/rows/dayRows.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import { setCurrentCountryRules } from '../../hos/rules/switchCountry.ts'
import { getCountry } from '../../places/outlines.ts'
import { BORDER_CROSSED, type ElogRow, OFF_DUTY } from '../../records/log/elogRow.ts'
import { BORDER_CROSSING, type RouteItem } from '../../records/route/jobList.ts'
import { lastPosition } from '../../records/route/lastPosition.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'
import { pastStops, routeOf } from './routeDay.ts'
import { type Route, stopComplete } from './stopTimes.ts'

export type Crossing = Span & { country: RuleCountry; cycle: number }

const isBorder = ({ JobLocationBased }: RouteItem) => JobLocationBased === BORDER_CROSSING

/** The borders that the driver has crossed, in order. `begunIn`: the country where his first day began. */
export function crossingsOf(route: Route, begunIn: RuleCountry): Crossing[] {
  let country = begunIn
  return route.filter(isBorder).flatMap((stop) => {
    country = country === US_RULES ? CANADIAN_RULES : US_RULES
    const cycle = (country === US_RULES ? stop.USCycle : stop.NonUSCycle) ?? 0
    if (!stopComplete(stop) || cycle === 0) return []
    return {
      country,
      cycle,
      starttime: roundLastMin(stop.ItemArrive),
      endtime: roundLastMin(stop.ItemDepart),
    }
  })
}

/**
 * Whether the log has the crossing. A replay may move a stop's times by minutes, so a row of the same cycle that overlaps it is
 * the same crossing.
 */
export const isTold = (rows: ElogRow[], { cycle, starttime, endtime }: Crossing) =>
  rows.some(
    (row) => row.status === BORDER_CROSSED + cycle && row.starttime <= endtime && starttime <= row.endtime,
  )

const last = record(() => ({ lastProcessBorder: 0 }))

export async function processBorderCrossings(): Promise<void> {
  const today = todayMidnight()
  // Who sleeps at the border leaves it on the next day.
  const left = [...pastStops(), ...routeOf(today)].filter(
    (stop) => isBorder(stop) && stop.ItemDepart >= today,
  )
  // Most days have no border: then the log needn't be read every half a minute.
  if (left.length === 0 || !isDue(last.lastProcessBorder, 30 * SECOND)) return
  last.lastProcessBorder = Date.now()

  const days = [...new Set(left.map(({ routeDay }) => routeDay))]
  const crossings = (await crossingsOn(days)).filter(({ endtime }) => endtime >= today)
  // First the rules, then the log. Should the app end in between, the other order would leave the driver with the old rules. Those that he
  // has chosen behind the border stay.
  const latest = crossings.findLast(({ endtime }) => endtime >= configNumber('RULE_COUNTRY_SINCE'))
  if (latest && !areInForce(latest)) await setCurrentCountryRules(latest.country, latest.cycle)
  for (const crossing of crossings) await tell(today, crossing)
}

/** The borders that his truck has crossed on these days. */
async function crossingsOn(days: number[]): Promise<Crossing[]> {
  const rows = await readDay(days[0], { lastDay: days.at(-1) })
  const first = rows.find((row) => isDutyRow(row) && Number(row.lat) !== 0)
  if (!first) return []
  const begunIn = getCountry(Number(first.lat), Number(first.lon)) === 'CA' ? CANADIAN_RULES : US_RULES
  return crossingsOf(days.flatMap(bordersReached), begunIn).filter((crossing) => !rodeAcross(rows, crossing))
}

/** Up to the last one that he has left: where he hasn't been by the evening, he hasn't crossed it. */
function bordersReached(day: number): Route {
  const borders = routeOf(day).filter(isBorder)
  return borders.slice(0, borders.findLastIndex(stopComplete) + 1)
}

/** He came there off duty, on his way home, and his truck didn't. */
const rodeAcross = (rows: ElogRow[], { starttime }: Crossing) =>
  rows.some((row) => row.status === OFF_DUTY && isAt(starttime - MINUTE)(row))

const areInForce = ({ country, cycle }: Crossing) =>
  configNumber('RULE_COUNTRY') === country && configNumber('CYCLE') === cycle

async function tell(today: number, crossing: Crossing): Promise<void> {
  const { lat, lon, city, state } = lastPosition
  const row = newRow({
    status: BORDER_CROSSED + crossing.cycle,
    starttime: Math.max(today, crossing.starttime),
    endtime: crossing.endtime,
    lat: String(lat),
    lon: String(lon),
    city,
    state,
    odometer: getCurrentOdometer(),
    assetid: routeData.routeTractorID,
  })
  await changeDay(today, (rows) => ({ ...NO_CHANGE, inserts: isTold(rows, crossing) ? [] : [row] }))
}
