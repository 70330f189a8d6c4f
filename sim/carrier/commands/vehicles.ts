// What a driver declares for a log day: truck, trailer, co-driver, shipping document, odometers.

import { SET_ROUTE_DETAILS, UPDATE_DAILY_MANIFEST } from '../../../src/core/commands.ts'
import { dayDelta, setToMidnightTz } from '../../../src/core/time/clock.ts'
import { type Call, type Handler, numberOf } from '../call.ts'
import { type DayRecord, declare, keep, type Row } from '../holdings.ts'
import { routeID } from '../route/routeDays.ts'
import { summariesOf } from '../summaries.ts'
import { contentOf } from './records.ts'

/**
 * Counted in days with today among them, so the search goes back 183 days at most.
 */
const HALF_A_YEAR = 184

/** The log day that a phone names by its id or by its start; 0 stands for today. */
function dayOf({ driver, now, zone }: Call, id: unknown): number | undefined {
  const named = numberOf(id)
  const today = setToMidnightTz(now, zone)
  // The days are stepped by `dayDelta` in the call's zone instead of by 24 hours, because a day on
  // which the clocks change has 23 or 25.
  const days = Array.from({ length: HALF_A_YEAR }, (_, back) => dayDelta(today, -back, zone))
  return named === 0 ? today : days.find((day) => day === named || routeID(driver, day) === named)
}

/**
 * Declares a log day and, if the phone sends it along, completes the day before it in the same
 * request. An unknown route is refused before anything is stored. The summaries are made last,
 * when the carrier already holds the new declarations.
 */
function routeDetails(call: Call): Row | string {
  const { fields, driver } = call
  const day = dayOf(call, fields.ROUTEID)
  if (day === undefined) return 'There is no such route.'
  // `||` also turns an empty text into an empty row, which `??` would let through.
  const route = (fields.ROUTEDATA || {}) as Row
  const { pastRoute } = route as { pastRoute?: Row | null }
  if (pastRoute?.date) {
    // Only these three values of the past route are declared. Its date is used as the day
    // directly, without the search in `dayOf`, so it has to be the start of a log day.
    store(call, numberOf(pastRoute.date), {
      TRACTORID: pastRoute.routeTractorID,
      ENDODOMETER: pastRoute.routeODEnd,
      ROUTETRACKINGID: pastRoute.routeTrackingID,
    })
  }
  store(call, day, {
    TRACTORID: fields.ROUTETRACTORID,
    TRACTORLICENSE: fields.TRUCKLICENSE,
    TRUCKNUMBER: fields.TRUCKNUMBER,
    DEV: route.driverEnteredVin,
    TRAILERID: fields.ROUTETRAILERID,
    TRAILERLICENSE: fields.ROUTETRAILERLICENSE,
    TRAILERVIN: fields.ROUTETRAILERVIN,
    LTETRAILERNUMBER: fields.LTETRAILERNUM,
    CODRIVERID: fields.ROUTECODRIVERID,
    ROUTETRACKINGID: route.routeTrackingID,
    STARTODOMETER: fields.ROUTEODSTART,
    ENDODOMETER: fields.ROUTEODEND,
    EDITEDODOMETER: fields.EDITED_ODOMETER,
    STARTODOMETERAOBRD: route.startOdometerAOBRD,
    ENDODOMETERAOBRD: route.endOdometerAOBRD,
  })
  keep(call.carrier, 'routeDetails', contentOf(call), ['PEOPLEID', 'ROUTEID'])
  // If the phone names the day by its start, say 1700000000000, and the route's id is 812, the
  // reply has `ROUTEID` 812 and `PassedRouteID` 1700000000000. A 0 for today goes back as 0.
  return {
    ...namesOf(routeID(driver, day), numberOf(fields.ROUTEID)),
    ROUTETRACTORID: fields.ROUTETRACTORID,
    ...dashboardOf(call, numberOf(fields.ROUTETRACTORID)),
    ELDSUMMARY: summariesOf(call),
  }
}

/** Two odometers of this truck, read at the same moment: the engine's and the dashboard's. Null if they are equal. */
function dashboardOf({ carrier }: Call, truck: number): Row {
  // A truck that isn't among the assets counts as 0 and 0, and so gives nulls like a truck whose
  // odometers agree. With `EOD` 1000 and `DOD` 1200, the reply is `DISTANCE` 1000 and `ODSTART`
  // 1200.
  const { EOD = 0, DOD = 0 } = carrier.assets.find(({ ID }) => ID === truck) ?? {}
  return EOD === DOD ? { DISTANCE: null, ODSTART: null } : { DISTANCE: EOD, ODSTART: DOD }
}

/** The route's id. If the phone has sent another one, the reply names both, so that it can replace its own. */
const namesOf = (ROUTEID: number, passed: number): Row =>
  passed === 0 || passed === ROUTEID ? { ROUTEID: passed } : { ROUTEID, PassedRouteID: passed }

/**
 * Declares the same kind of day record as `routeDetails`, from other field names: the shipping
 * document comes as `SHIPPINGDOC`, the co-driver as `CODRIVERID`. The reply repeats `ROUTEID` just
 * as the phone sent it.
 */
function dailyManifest(call: Call): Row | string {
  const { fields, carrier } = call
  const day = dayOf(call, fields.ROUTEID)
  if (day === undefined) return 'There is no such log day.'
  store(call, day, {
    TRACTORID: fields.ROUTETRACTORID,
    TRACTORLICENSE: fields.TRUCKLICENSE,
    TRUCKNUMBER: fields.TRUCKNUMBER,
    TRAILERID: fields.ROUTETRAILERID,
    LTETRAILERNUMBER: fields.LTETRAILERNUM,
    CODRIVERID: fields.CODRIVERID,
    ROUTETRACKINGID: fields.SHIPPINGDOC,
    STARTODOMETERAOBRD: fields.STARTODOMETERAOBRD,
    ENDODOMETERAOBRD: fields.ENDODOMETERAOBRD,
  })
  keep(carrier, 'manifests', contentOf(call), ['PEOPLEID', 'ROUTEID'])
  return { ROUTEID: fields.ROUTEID, ELDSUMMARY: summariesOf(call) }
}

/**
 * The record goes under the driver who makes the call, even when it names a co-driver.
 */
const store = ({ carrier, driver }: Call, day: number, record: DayRecord) =>
  declare(carrier, driver.id, day, record)

export const VEHICLE_COMMANDS: Record<number, Handler> = {
  [SET_ROUTE_DETAILS]: routeDetails,
  [UPDATE_DAILY_MANIFEST]: dailyManifest,
}
