import { isShortHaul100Exemption, new2020Rules } from '../config/facts/ruleChoices.ts'
import { configNumber, setConfigSettingsStr } from '../config/settings.ts'
import { build } from '../core/build.ts'
import { todayMidnight } from '../core/clock.ts'
import { distance } from '../core/geometry.ts'
import { changeDay, NO_CHANGE } from '../elog/changeDay.ts'
import { checkForEmptyElog } from '../elog/fillEldGaps.ts'
import { newRow } from '../elog/rows/newRow.ts'
import type { Fix } from '../platform/senses/position.ts'
import { carrier } from '../records/carrier/carrier.ts'
import { LEFT_RADIUS } from '../records/log/elogRow.ts'
import { getCurrentOdometer, routeData } from '../records/route/routeData.ts'

/** Miles from the terminal: 150 air miles, 100 before the rules of 2020. */
const radius = () => (new2020Rules() ? 172.5 : 115.08)

/** Who leaves the short-haul radius around his terminal has left it for the whole day. The log says so once. */
export async function noteLeftRadius(fix: Fix): Promise<void> {
  const today = todayMidnight()
  const isNoted = configNumber('OUTSIDE_100_NAUTICAL_TIME') >= today
  if (isNoted || !hasRadius() || milesFromTerminal(fix) < radius() || !(await checkForEmptyElog())) return

  void setConfigSettingsStr('OUTSIDE_100_NAUTICAL_TIME', Date.now())
  const [odometer, assetid] = [getCurrentOdometer(), routeData.routeTractorID]
  const [lat, lon] = [String(fix.lat), String(fix.lon)]
  const row = newRow({ status: LEFT_RADIUS, starttime: today, endtime: today, lat, lon, odometer, assetid })
  await changeDay(today, () => ({ ...NO_CHANGE, inserts: [row] }))
}

/** In the other editions it lies around the day's first stop. */
const hasRadius = () =>
  isShortHaul100Exemption() &&
  (!build.server40 || build.cmv === 1) &&
  carrier.TerminalLat !== 0 &&
  carrier.TerminalLon !== 0

const milesFromTerminal = ({ lat, lon }: Fix) =>
  distance(carrier.TerminalLat, carrier.TerminalLon, lat, lon, 'M')
