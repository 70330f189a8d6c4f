import { isShortHaul100Exemption } from '../../config/facts/ruleChoices.ts'
import { configNumber, setConfigSettingsStr } from '../../config/settings.ts'
import { build } from '../../core/build.ts'
import { distance } from '../../core/geometry.ts'
import { setToMidnightTz, todayMidnight } from '../../core/time/clock.ts'
import { changeDay, NO_CHANGE } from '../../elog/changeDay.ts'
import { checkForEmptyElog } from '../../elog/fillEldGaps.ts'
import { HEARD } from '../../elog/rows/heard.ts'
import { newRow } from '../../elog/rows/newRow.ts'
import type { Fix } from '../../platform/senses/position.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import { type ElogRow, LEFT_RADIUS } from '../../records/log/elogRow.ts'
import { getCurrentOdometer, routeData } from '../../records/route/routeData.ts'
import { shortHaulMiles } from './airMiles.ts'

/** Otherwise the radius lies around the home terminal. */
const isAroundStop = () => build.server40 === 1 && build.cmv === 0

/** Who leaves the short-haul radius around his terminal has left it for the whole day. The log says so once. */
export async function noteLeftRadius(fix: Fix): Promise<void> {
  const today = todayMidnight()
  // A clock that ran ahead may have noted a day to come.
  const isNoted = setToMidnightTz(configNumber('OUTSIDE_100_NAUTICAL_TIME')) === today
  if (isNoted || !hasRadius() || milesFromTerminal(fix) < shortHaulMiles()) return
  // The log has no rows yet.
  if (!(await checkForEmptyElog())) return

  void setConfigSettingsStr('OUTSIDE_100_NAUTICAL_TIME', Date.now())
  const left = { at: today, lat: fix.lat, lon: fix.lon }
  await changeDay(today, () => insertOf(left, { odometer: getCurrentOdometer() }), GOES_WITH_DAY)
}

const hasRadius = () =>
  isShortHaul100Exemption() && !isAroundStop() && carrier.TerminalLat !== 0 && carrier.TerminalLon !== 0

const milesFromTerminal = ({ lat, lon }: Fix) =>
  distance(carrier.TerminalLat, carrier.TerminalLon, lat, lon, 'M')

type Left = { at: number; lat: number; lon: number }

/** What the stops of a log day say: where and when the driver left the radius, or that he has stayed within it. */
export async function tellLeftRadius(day: number, left: Left | undefined): Promise<void> {
  if (!isAroundStop()) return
  const isTold = ({ status }: ElogRow) => status === LEFT_RADIUS
  if (left) {
    const assetid = summaryOf(day)?.RouteTractorID
    const plan = (rows: ElogRow[]) =>
      rows.some(isTold) ? NO_CHANGE : insertOf(left, { odometer: 0, assetid })
    await changeDay(day, plan, GOES_WITH_DAY)
  } else await changeDay(day, (rows) => ({ ...NO_CHANGE, deletes: rows.filter(isTold) }))
}

/** The row causes no upload, and is marked as heard: the server gets it with the day's next change, which isn't long in coming. */
const GOES_WITH_DAY = { asGiven: true }

function insertOf(
  { at, lat, lon }: Left,
  { odometer, assetid }: { odometer: number | null; assetid?: number },
) {
  const row = newRow({
    status: LEFT_RADIUS,
    starttime: at,
    endtime: at,
    lat: String(lat),
    lon: String(lon),
    uploaded: HEARD,
    odometer,
    assetid: assetid ?? routeData.routeTractorID,
  })
  return { ...NO_CHANGE, inserts: [row] }
}
