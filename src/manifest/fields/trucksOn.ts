import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { build } from '../../core/build.ts'
import { dayDelta } from '../../core/time/clock.ts'
import { type DayEvent, getEventsForDate } from '../../elog/day/dayEvents.ts'
import { summaryOf } from '../../records/log/eldSummaryObj.ts'
import { routeData } from '../../records/route/routeData.ts'

/** An edit of the manifest, as `editEvents` tells it to the office. */
const CHANGE = /^(?!Trailer )\S+ Number changed from (.*) to /
const NO_NUMBER = 'NONE'

/** The truck that the driver had at this time. `listed`: the one that the record itself names. */
export type TruckAt = <Listed extends number | null>(time: number, listed: Listed) => Listed | number

/**
 * The trucks of these log days, oldest day first. In the lite edition the log knows one truck, and the driver types the number of each that he
 * takes: his edits of a day tell when. The last truck keeps the log's id, the others get ids of their own.
 */
export async function trucksOn(
  days: number[],
): Promise<{ truckAt: TruckAt; nameOf: (truck: number) => string }> {
  if (!build.liteVer) return { truckAt: (_, listed) => listed, nameOf: getAssetNameFromID }
  const events = await Promise.all(days.map(getEventsForDate))
  const had = days.flatMap((day, place) => [
    ...leftOn(day, events[place]),
    { until: dayDelta(day, 1), number: summaryOf(day)?.RouteTruckNumber || routeData.truckNumber },
  ])
  const numbers = [...new Set(had.map(({ number }) => number).toReversed())]
  // The id -1 stands for an unknown truck.
  const ids = numbers.map((_, place) => (place === 0 ? routeData.routeTractorID : -1 - place))
  return {
    truckAt: (time) => ids[numbers.indexOf(had.find(({ until }) => time < until)?.number ?? numbers[0])],
    nameOf: (truck) => numbers[ids.indexOf(truck)] || getAssetNameFromID(truck),
  }
}

function leftOn(day: number, events: DayEvent[]) {
  return events.flatMap(({ eventTime, msg }) => {
    const [, number] = CHANGE.exec(msg) ?? []
    // What he changes later corrects that day, and is no other truck.
    const isTaken = number && number !== NO_NUMBER && eventTime < dayDelta(day, 1)
    return isTaken ? [{ until: eventTime, number }] : []
  })
}
