// What happens at the stops of a route, as the phone reports it and as the driver changes it.

import {
  ADD_NEW_JOB,
  DELETE_ROUTE_ITEM,
  GET_ROUTE_TIMES,
  SET_ARRIVAL,
  SET_DEPART,
  SET_ROUTE_TIMES,
  SET_TRAVEL,
  SET_UNSCHEDULED_STOP,
} from '../../../src/core/commands.ts'
import { setToMidnightTz } from '../../../src/core/time/clock.ts'
import { type Call, type Handler, numberOf } from '../call.ts'
import { keep, nextID, once, type Row } from '../holdings.ts'
import { positionOf } from '../map/towns.ts'
import { OWN_COMPANY, type Place, SOURCE } from '../places.ts'
import { addStop, findStop, removeStop, reschedule, routeDays } from '../route/held.ts'
import { clockText, inZone, type RouteItem } from '../route/routeDays.ts'
import { timesOf } from '../route/wire.ts'
import { contentOf } from './records.ts'

const timesOfDay = (call: Call, day: number): Row[] =>
  routeDays(call)
    .filter(({ routeDay }) => routeDay === day)
    .map((item) => timesOf(inZone(item, call.driver.zone, call.zone)))

/** The phone reports what the driver does at a stop, and the carrier notes the time. */
const report =
  (kind: string, changeOf: (time: string, item: RouteItem, call: Call) => Partial<RouteItem>): Handler =>
  (call) => {
    const { fields, carrier, now, driver } = call
    const item = findStop(call, fields.ROUTEDETAILID)
    if (!item) return 'There is no such stop.'
    Object.assign(item, changeOf(clockText(now, driver.zone), item, call))
    keep(carrier, kind, contentOf(call), ['PEOPLEID', 'ROUTEDETAILID', 'ID', 'ARRIVAL_DATE'])
    return { ID: fields.ID, JOBS: timesOfDay(call, item.routeDay) }
  }

const NOT_BEGUN = {
  ItemStart: '',
  ItemArrive: '',
  ItemDepart: '',
  ItemEnd: '',
  ArriveLAT: '',
  ArriveLONG: '',
}

/** An arrival with an `ID` was entered by the driver himself: it counts whatever his track says. Without a time it ends. */
function arrival(_now: string, item: RouteItem, { fields, driver }: Call): Partial<RouteItem> {
  const said = numberOf(fields.ARRIVAL_DATE)
  if (!said) return { ...NOT_BEGUN, ForceArrive: '' }
  const ItemArrive = clockText(said, driver.zone)
  return {
    ItemStart: item.ItemStart || ItemArrive,
    ItemArrive,
    ArriveLAT: String(fields.LAT),
    ArriveLONG: String(fields.LON),
    ...(numberOf(fields.ID) && { ForceArrive: ItemArrive }),
  }
}

const departure = (time: string, { ItemStart, ItemArrive }: RouteItem): Partial<RouteItem> => ({
  ItemStart: ItemStart || time,
  ItemArrive: ItemArrive || time,
  ItemDepart: time,
  ItemEnd: time,
})

/** The stop times of one day, as the phone has worked them out from its track: a line for each stop. */
function takeRouteTimes(call: Call): Row {
  const { fields, carrier, driver } = call
  const lines = (Array.isArray(fields.TIMELIST) ? fields.TIMELIST : []).map((line) => String(line).split('|'))
  const found = lines.flatMap(([id, ...times]) => {
    const [ItemStart, ItemArrive, ItemDepart, ItemEnd] = times.map((time) => (time === 'null' ? '' : time))
    const item = findStop(call, id)
    const told = inZone({ ItemStart, ItemArrive, ItemDepart, ItemEnd }, call.zone, driver.zone)
    return item ? [Object.assign(item, told)] : []
  })
  const day = found[0]?.routeDay
  // A phone that lists other stops has missed a route, or made one itself.
  if (found.length < lines.length || found.length < timesOfDay(call, day).length) {
    delete carrier.knownRoutes[driver.id]
  }
  keep(carrier, 'routeTimes', { PEOPLEID: driver.id, day, TIMELIST: fields.TIMELIST }, ['PEOPLEID', 'day'])
  return {}
}

/** The times of today's stops, as far as they have begun. */
const routeTimes: Handler = (call) => ({
  JOBS: timesOfDay(call, setToMidnightTz(call.now, call.driver.zone)).filter(({ ItemStart }) => ItemStart),
})

const CHANGES: Record<string, Handler> = {
  /** A new stop, or the 30-minute break. */
  N(call) {
    const { fields } = call
    const place = placeOf(call, fields.JOBID)
    if (!place) return 'There is no such location.'
    const stop = addStop(call, place, numberOf(fields.STOPTIME), String(fields.FULL_EMPTY ?? ''))
    return stop ? { NEWROUTEDETAILID: stop.RouteDetailID } : 'There is no route on that day.'
  },
  R(call) {
    removeStop(call, numberOf(call.fields.ROUTE_DETAIL_ID))
    return {}
  },
  U(call) {
    reschedule(call, numberOf(call.fields.ROUTE_DETAIL_ID), String(call.fields.NEW_TIME).slice(0, 5))
    return {}
  },
  /** The driver deletes a location. One of another carrier's stays: it isn't among `places`. */
  D(call) {
    const { carrier } = call
    const place = placeOf(call, call.fields.JOBID)
    carrier.places = carrier.places.filter((other) => other !== place)
    return {}
  },
}

const changeStops: Handler = (call) => {
  const { fields, carrier } = call
  const change = CHANGES[String(fields.UNSCHEDULED_TYPE)]
  const answer = change
    ? once(carrier, 'stopChanges', contentOf(call), ['PEOPLEID', 'UNSCHEDULED_TYPE', 'RECTIME'], () =>
        change(call),
      )
    : 'An unknown change.'
  return typeof answer === 'string' ? answer : { JOBID: fields.JOBID, ...answer }
}

const LAST_SERVER_ID = 99_999_999

/** The phone gives a new location an id of its own, and may still use that when the carrier has given it another. */
function placeOf({ fields, carrier }: Call, id: unknown): Place | undefined {
  const made = (carrier.received.newPlaces ?? []).findLast(
    ({ PEOPLEID, JOBID }) => PEOPLEID === fields.PEOPLEID && JOBID === id,
  )
  const JobID = Number(id) > LAST_SERVER_ID ? (made?.answer as Row | undefined)?.NEWJOBID : Number(id)
  return carrier.places.find((place) => place.JobID === JobID)
}

/** Adds a location. If the phone sends an address instead of a position, it gets the position of its town. */
function addPlace(call: Call): Row {
  const { fields, carrier } = call
  const text = (name: string) => String(fields[name] ?? '')
  const isAddress = numberOf(fields.LAT) === 0
  const [JobLat, JobLon] = isAddress
    ? positionOf(text('CITY'), text('STATE'))
    : [numberOf(fields.LAT), numberOf(fields.LON)]
  const place: Place = {
    JobID: nextID(carrier),
    JobName: text('JOBNAME'),
    JobAddress: text('ADDRESS'),
    JobCity: text('CITY'),
    JobState: text('STATE'),
    JobZipcode: text('ZIP'),
    JobLat,
    JobLon,
    JobLocationBased: SOURCE,
    Polygon: [],
    CompanyID: OWN_COMPANY,
    CTIDX: numberOf(fields.COMMODITYTYPE),
  }
  carrier.places.push(place)
  return { NEWJOBID: place.JobID }
}

const newPlace: Handler = (call) => {
  const answer = once(call.carrier, 'newPlaces', contentOf(call), ['PEOPLEID', 'JOBID', 'JOBNAME'], () =>
    addPlace(call),
  )
  return { JOBID: call.fields.JOBID, ...(answer as Row) }
}

export const STOP_COMMANDS: Record<number, Handler> = {
  [SET_TRAVEL]: report('travels', (ItemStart) => ({ ...NOT_BEGUN, ItemStart })),
  [SET_ARRIVAL]: report('arrivals', arrival),
  [SET_DEPART]: report('departures', departure),
  [GET_ROUTE_TIMES]: routeTimes,
  [SET_ROUTE_TIMES]: takeRouteTimes,
  [SET_UNSCHEDULED_STOP]: changeStops,
  [ADD_NEW_JOB]: newPlace,
  [DELETE_ROUTE_ITEM](call) {
    removeStop(call, numberOf(call.fields.ROUTEDETAILID))
    return {}
  },
}
