import { build } from '../../../src/core/build.ts'
import { GET_JOBS } from '../../../src/core/commands.ts'
import { setToMidnightTz } from '../../../src/core/time/clock.ts'
import { type Call, type Handler, numberOf } from '../call.ts'
import { COMPANY } from '../company.ts'
import { declaredFor, keep, type Message, pair, type Row } from '../holdings.ts'
import { routeDays } from '../route/held.ts'
import { inZone, routeID } from '../route/routeDays.ts'
import { jobsOf, planOf } from '../route/wire.ts'

/** The route, when the phone doesn't know it yet, and whatever the office wants of the phone. */
function jobList(call: Call): Row {
  const { carrier, driver } = call
  takeReports(call)
  const messages = (carrier.messages[driver.id] ?? []).filter(({ MessageRead }) => !MessageRead)
  const { orders } = carrier
  const commands = carrier.commands[driver.id] ?? []
  carrier.orders = {}
  carrier.commands[driver.id] = []
  carrier.calledUp = carrier.calledUp.filter((id) => id !== driver.id)
  return {
    ...routeNews(call),
    ...vehiclePapers(call),
    DOTNum: COMPANY.DOTNum,
    COMPANYKEY: 'srf-7c1e-1184',
    waitForLogUpload: 1,
    allowPCToDrive: 0,
    APPMODE: 3,
    PROMESSAGES: [...newMessages(call, messages), ...commands],
    UNREADMESSAGECOUNT: messages.length,
    ...carrier.switches,
    ...orders,
  }
}

/** The request also brings the engine device that the driver has paired, and his answer when he was asked for a rating. */
function takeReports({ fields, carrier, driver }: Call): void {
  const { FOB_ID_ASSIGN: device, FOB_ID_TRUCK: truck, RATING, RATINGID } = fields
  if (device) pair(carrier, numberOf(truck), Number(device) === -1 ? '' : String(device))
  if (RATINGID) keep(carrier, 'ratings', { PEOPLEID: driver.id, RATINGID, RATING }, ['PEOPLEID', 'RATINGID'])
}

/** The driver's routes, unless the phone knows them. Some editions know only the present route, and get no other. */
function routeNews(call: Call): Row {
  const { fields, carrier, driver, now, origin, zone } = call
  const today = setToMidnightTz(now, driver.zone)
  const days = routeDays(call)
  const items = build.server40
    ? days
    : days.filter(({ routeDay }) => routeDay >= carrier.listedFrom[driver.id])
  const plan = planOf(items)
  const isAsked = fields.FORCEGET === 'T' || numberOf(fields.GET_SIX_MONTHS) === 1
  if (!isAsked && carrier.knownRoutes[driver.id] === plan) return { NOCHANGE: 'T' }

  carrier.knownRoutes[driver.id] = plan
  const { TRACTORID, TRAILERID, ...declared } = declaredFor(carrier, driver.id, today)
  return {
    NOCHANGE: 'F',
    RouteID: routeID(driver, today),
    RouteDate: today,
    routeODStart: declared.STARTODOMETER ?? null,
    routeODEnd: declared.ENDODOMETER ?? null,
    routeTractorID: numberOf(TRACTORID) || driver.truck,
    routeTrailerID: numberOf(TRAILERID ?? driver.trailer),
    routeTrackingID: declared.ROUTETRACKINGID ?? driver.document,
    CoDriverID: numberOf(declared.CODRIVERID ?? driver.coDriver),
    ...jobsOf(
      items.map((item) => inZone(item, driver.zone, zone)),
      `${origin}/app/docs/stops/`,
    ),
  }
}

/** What the driver has declared for today. The two offsets are the dashboard's and the engine's odometer at one moment. */
function vehiclePapers({ carrier, driver, now }: Call): Row {
  const declared = declaredFor(carrier, driver.id, setToMidnightTz(now, driver.zone))
  const truckID = numberOf(declared.TRACTORID) || driver.truck
  const truck = carrier.assets.find(({ ID }) => ID === truckID)
  return {
    DASHBOARDOFFSET: truck?.DOD,
    ENGINEOFFSET: truck?.EOD,
    TRUCKLICENSE: declared.TRACTORLICENSE,
    TRUCKNUMBER: declared.TRUCKNUMBER,
    DRIVERENTEREDVIN: declared.DEV,
    TRAILERNUMBER: declared.LTETRAILERNUMBER,
    TRAILERLICENSE: declared.TRAILERLICENSE,
    TRAILERVIN: declared.TRAILERVIN,
    EDITEDODOMETER: declared.EDITEDODOMETER,
  }
}

/** The list brings a message once; the messages page shows all of them. */
function newMessages({ carrier }: Call, messages: Message[]): Message[] {
  const news = messages.filter(({ MessageID }) => !carrier.announced.includes(MessageID))
  carrier.announced.push(...news.map(({ MessageID }) => MessageID))
  return news
}

export const JOB_COMMANDS: Record<number, Handler> = { [GET_JOBS]: jobList }
