// Each day's shipping document and trailer at the carrier, against what driver and office have said.
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { summaryOf } from '../carrier/summaries.ts'
import { type Diary, daysSince } from './diary.ts'
import { CENTRAL } from './odometers.ts'
import { dayText, wrongOf } from './readers.ts'
import type { Person, World } from './world.ts'

/**
 * What was said last by then. If neither had heard the other, there are two such loads: the document may be that of one, and the trailer that
 * of the other.
 */
const lastLoads = ({ loads }: Diary, who: string, at: number) =>
  loads
    .filter((load) => load.who === who && load.at < at)
    .filter((load, _, said) => !said.some(({ after }) => after === load))

export function loadFaults(
  { carrier, diary }: World,
  { name, driver, app, entries }: Person,
  since: number,
): string[] {
  const { holdings } = carrier
  // On a day off he has none.
  const hasRidden = (day: number) =>
    diary.drives.some(({ riders, from }) => riders.includes(name) && dayDelta(from, 0) === day)
  const days = daysSince(since).filter((day) => day === todayMidnight() || hasRidden(day))
  return days.flatMap((day) => {
    const told = summaryOf({ carrier: holdings, driver, zone: CENTRAL }, day)
    const said = lastLoads(diary, name, dayDelta(day, 1))
    // Whether that has been stored, the judge of his entries tells.
    const corrected = [...entries].some(
      ({ kind, place, number }) =>
        kind === 'load' && place === day && told.ROUTETRACKINGID === `Load ${number}`,
    )
    const trailer = holdings.assets.find(({ ID }) => ID === Number(told.TRAILERID))?.AN ?? ''
    const { routeTrackingID, routeTrailerID } = app!.routeData
    const found = {
      [`${told.ROUTETRACKINGID} on ${trailer || 'no trailer'}, not ${said.map((load) => `${load.document} on ${load.trailer}`)}`]:
        (corrected || said.some((load) => load.document === told.ROUTETRACKINGID)) &&
        said.some((load) => load.trailer === trailer),
      [`${told.ROUTETRACKINGID} at the carrier, ${routeTrackingID} on ${routeTrailerID} on his phone`]:
        day !== todayMidnight() ||
        (routeTrackingID === told.ROUTETRACKINGID && routeTrailerID === Number(told.TRAILERID)),
    }
    return wrongOf(found).map((text) => `${dayText(day)} he hauls ${text}`)
  })
}
