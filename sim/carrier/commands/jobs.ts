import { calendarOf, dayDelta, setToMidnightTz } from '../../../src/core/clock.ts'
import {
  DELETE_ROUTE_ITEM,
  GET_JOBS,
  GET_ROUTE_TIMES,
  SET_ARRIVAL,
  SET_DEPART,
  SET_ROUTE_DETAILS,
  SET_ROUTE_TIMES,
  SET_TRAVEL,
  SET_UNSCHEDULED_STOP,
  UPDATE_DAILY_MANIFEST,
} from '../../../src/core/commands.ts'
import { type Call, type Handler, numberOf } from '../call.ts'
import { COMPANY } from '../company.ts'
import { declare, declaredFor, type Message, nextID, type Row } from '../holdings.ts'
import { type RouteItem, routeID, routeOf } from '../route.ts'
import { summariesOf } from '../summaries.ts'

/** The driver's route days; today's is planned when its day has come. */
function routeDays({ carrier, driver, now }: Call): RouteItem[] {
  const held = carrier.routes[driver.id] ?? []
  const today = setToMidnightTz(now, driver.zone)
  if (held.some(({ routeDay }) => routeDay === today)) return held
  carrier.routes[driver.id] = [...held, ...routeOf(driver, now)]
  return carrier.routes[driver.id]
}

function jobList(call: Call): Row {
  const { carrier, driver, now, zone } = call
  const messages = (carrier.messages[driver.id] ?? []).filter(({ MessageRead }) => !MessageRead)
  const today = setToMidnightTz(now, zone)
  const declared = declaredFor(carrier, driver.id, today)
  return {
    NOCHANGE: 'F',
    RouteID: routeID(driver, today),
    RouteDate: today,
    routeODStart: null,
    routeODEnd: null,
    routeTractorID: numberOf(declared.TRACTORID) || driver.truck,
    routeTrailerID: numberOf(declared.TRAILERID) || driver.trailer,
    routeTrackingID: declared.ROUTETRACKINGID ?? null,
    CoDriverID: driver.coDriver,
    JOBS: routeDays(call),
    DOTNum: COMPANY.DOTNum,
    waitForLogUpload: 1,
    allowPCToDrive: 0,
    APPMODE: 3,
    PROMESSAGES: newMessages(call, messages),
    UNREADMESSAGECOUNT: messages.length,
  }
}

/** The list brings a message once; the messages page shows all of them. */
function newMessages({ carrier }: Call, messages: Message[]): Message[] {
  const news = messages.filter(({ MessageID }) => !carrier.announced.includes(MessageID))
  carrier.announced.push(...news.map(({ MessageID }) => MessageID))
  return news
}

/** The log day that a phone names by its id, or by its start. */
function dayOf({ driver, now, zone }: Call, id: unknown): number {
  const named = numberOf(id)
  const today = setToMidnightTz(now, zone)
  const days = Array.from({ length: 184 }, (_, back) => dayDelta(today, -back, zone))
  return days.find((day) => day === named || routeID(driver, day) === named) ?? today
}

function storeRouteDetails(call: Call): Row {
  const { fields, carrier, driver } = call
  const { pastRoute } = (fields.ROUTEDATA ?? {}) as { pastRoute?: Row }
  if (pastRoute) {
    declare(carrier, driver.id, dayOf(call, pastRoute.date), {
      TRACTORID: pastRoute.routeTractorID,
      ROUTETRACKINGID: pastRoute.routeTrackingID,
    })
  }
  declare(carrier, driver.id, dayOf(call, fields.ROUTEID), {
    TRACTORID: fields.ROUTETRACTORID,
    TRAILERID: fields.ROUTETRAILERID,
    TRAILERLICENSE: fields.ROUTETRAILERLICENSE,
    CODRIVERID: fields.ROUTECODRIVERID,
    LTETRAILERNUMBER: fields.LTETRAILERNUM,
    TRUCKNUMBER: fields.TRUCKNUMBER,
    TRACTORLICENSE: fields.TRUCKLICENSE,
    ROUTETRACKINGID: (fields.ROUTEDATA as Row | undefined)?.routeTrackingID,
  })
  return {
    ROUTEID: fields.ROUTEID,
    ROUTETRACTORID: fields.ROUTETRACTORID,
    DISTANCE: fields.DISTANCE,
    ODSTART: fields.ROUTEODSTART,
    ELDSUMMARY: summariesOf(call),
  }
}

function storeManifest(call: Call): Row {
  const { fields, carrier, driver } = call
  declare(carrier, driver.id, dayOf(call, fields.ROUTEID), {
    TRACTORID: fields.ROUTETRACTORID,
    TRACTORLICENSE: fields.TRUCKLICENSE,
    TRAILERID: fields.ROUTETRAILERID,
    LTETRAILERNUMBER: fields.LTETRAILERNUM,
    ROUTETRACKINGID: fields.SHIPPINGDOC,
    TRUCKNUMBER: fields.TRUCKNUMBER,
    STARTODOMETERAOBRD: fields.STARTODOMETERAOBRD,
    ENDODOMETERAOBRD: fields.ENDODOMETERAOBRD,
    CODRIVERID: fields.CODRIVERID,
  })
  return { ROUTEID: fields.ROUTEID, ELDSUMMARY: summariesOf(call) }
}

const twoDigits = (number: number) => String(number).padStart(2, '0')

function clockText({ zone }: Call, time: number): string {
  const { year, month, day, hour, minute, second } = calendarOf(time, zone)
  return `${[year, month, day].map(twoDigits).join('-')} ${[hour, minute, second].map(twoDigits).join(':')}`
}

/** A stop's times change as the driver said. */
const stopChange =
  (changeOf: (time: string, call: Call) => Row): Handler =>
  (call) => {
    const item = routeDays(call).find(
      ({ RouteDetailID }) => RouteDetailID === numberOf(call.fields.ROUTEDETAILID),
    )
    if (item) Object.assign(item, changeOf(clockText(call, call.now), call))
    return { JOBS: routeDays(call) }
  }

function arrival(time: string, call: Call): Row {
  const said = numberOf(call.fields.ARRIVAL_DATE)
  const ItemArrive = said ? clockText(call, said) : time
  return { ItemArrive, ForceArrive: ItemArrive, ArriveLAT: call.fields.LAT, ArriveLONG: call.fields.LON }
}

const TIMES = ['ItemStart', 'ItemArrive', 'ItemDepart', 'ItemEnd', 'WorkName']

function storeRouteTimes(call: Call): Row {
  const lines = Array.isArray(call.fields.TIMELIST) ? call.fields.TIMELIST.map(String) : []
  for (const [id, ...times] of lines.map((line) => line.split('|'))) {
    const item = routeDays(call).find(({ RouteDetailID }) => RouteDetailID === Number(id))
    const values = times.map((time) => (time === 'null' ? '' : time))
    if (item) Object.assign(item, Object.fromEntries(TIMES.map((name, index) => [name, values[index]])))
  }
  return {}
}

/** N: a new stop, R: one removed, U: another time, D: a place deleted from the carrier's list. */
function changeStops(call: Call): Row {
  const { fields, carrier, driver } = call
  const items = routeDays(call)
  const id = numberOf(fields.ROUTE_DETAIL_ID)
  if (fields.UNSCHEDULED_TYPE === 'N') return { JOBID: fields.JOBID, NEWROUTEDETAILID: addStop(call, items) }
  if (fields.UNSCHEDULED_TYPE === 'R') removeStop(call, id)
  if (fields.UNSCHEDULED_TYPE === 'D') {
    carrier.places = carrier.places.filter(({ JobID }) => JobID !== numberOf(fields.JOBID))
  }
  if (fields.UNSCHEDULED_TYPE === 'U') {
    carrier.routes[driver.id] = items.map((item) =>
      item.RouteDetailID === id ? { ...item, ScheduleTime: fields.NEW_TIME } : item,
    )
  }
  return { JOBID: fields.JOBID }
}

function addStop(call: Call, items: RouteItem[]): number {
  const { fields, carrier, zone } = call
  const routeDay = setToMidnightTz(numberOf(fields.STOPTIME), zone)
  const place = carrier.places.find(({ JobID }) => JobID === numberOf(fields.JOBID))
  const end = items.findLastIndex((item) => item.routeDay === routeDay)
  if (end < 0) return 0
  const RouteDetailID = nextID(carrier)
  const [date, time] = clockText(call, numberOf(fields.STOPTIME)).split(' ')
  const [year, month, day] = date.split('-')
  items.splice(end, 0, {
    ...items[end],
    ...place,
    RouteDetailID,
    JobLocationBased: 5,
    WorkName: String(fields.FULL_EMPTY ?? ''),
    ScheduleDate: `${month}/${day}/${year} ${time.slice(0, 5)}`,
    ScheduleDescription: place?.JobName ?? '',
  })
  return RouteDetailID
}

function removeStop({ carrier, driver }: Call, id: number): void {
  carrier.routes[driver.id] = carrier.routes[driver.id].filter(({ RouteDetailID }) => RouteDetailID !== id)
}

export const JOB_COMMANDS: Record<number, Handler> = {
  [GET_JOBS]: jobList,
  [SET_ROUTE_DETAILS]: storeRouteDetails,
  [UPDATE_DAILY_MANIFEST]: storeManifest,
  [GET_ROUTE_TIMES]: (call) => ({ JOBS: routeDays(call) }),
  [SET_ROUTE_TIMES]: storeRouteTimes,
  [SET_TRAVEL]: stopChange((ItemStart) => ({ ItemStart })),
  [SET_ARRIVAL]: (call) => ({
    ...(stopChange(arrival)(call) as Row),
    ID: call.fields.ID,
  }),
  [SET_DEPART]: stopChange((time) => ({ ItemDepart: time, ItemEnd: time })),
  [SET_UNSCHEDULED_STOP]: changeStops,
  [DELETE_ROUTE_ITEM](call) {
    routeDays(call)
    removeStop(call, numberOf(call.fields.ROUTEDETAILID))
    return {}
  },
}
