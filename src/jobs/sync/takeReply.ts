import { setOdometers } from '../../config/lookups/routeOdometers.ts'
import { followPapers, type Papers } from '../../config/lookups/routePapers.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { logUploadWanted } from '../../elog/uploadWanted.ts'
import { type Dashboard, dashboard } from '../../records/app/dashboard.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { routeSaves } from '../../records/route/routeSaves.ts'
import { isOn, textOf, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'
import { switchDeviceLog } from './deviceLog/logSwitch.ts'
import { noteOfficeTold } from './jobsRequest.ts'
import { countRejection, noteAcceptance } from './rejectedKeys.ts'
import { takeMessages } from './reply/officeNews.ts'
import { restart } from './reply/restartCodes.ts'
import { takeSwitches } from './reply/switches.ts'
import { forgetReport, type Report } from './report.ts'
import { isVehicleOnItsWay, takeRouteRecord } from './route/routeRecord.ts'
import { isRouteWelcome, takeStops } from './route/takeRoute.ts'

const { after } = ownTimers()

/**
 * What the answer must be read by. `isVehicleTold`: the carrier knew the driver's latest word on his vehicle.
 * `routeSaves`: how many there were by then.
 */
export type Asked = { report: Report; sixMonths: boolean; isVehicleTold: boolean; routeSaves: number }

/** Resolves when all of it has been taken in; with false when the carrier refuses the driver. */
export async function takeReply(reply: Reply, asked: Asked): Promise<boolean> {
  const { RESULT, KEYSTATUS } = reply
  const isAccepted = RESULT === 'SUCCESS' && KEYSTATUS === 'PASS'
  const taken = isAccepted ? accept(reply, asked) : undefined
  if (RESULT === 'SUCCESS' && KEYSTATUS === 'FAIL') void countRejection()
  carryOutOrders(reply)
  await taken
  return isAccepted
}

async function accept(reply: Reply, { report, sixMonths, ...asked }: Asked): Promise<void> {
  noteOfficeTold()
  noteAcceptance()
  forgetReport(report)
  takeSwitches(reply)
  takeMessages(reply.PROMESSAGES)
  const logged = switchDeviceLog(reply)

  const wasTold = asked.isVehicleTold && !(await isVehicleOnItsWay())
  // The carrier may have heard of another truck after it wrote this answer.
  const isVehicleNews = () => wasTold && asked.routeSaves === routeSaves.count
  if (isVehicleNews()) {
    followPapers(papersIn(reply))
    setOdometers({ editedOdometer: isOn(reply.EDITEDODOMETER) ? 1 : 0 })
    Object.assign(dashboard, offsetsIn(reply))
  }
  if (await isRouteWelcome(reply)) {
    takeRouteRecord(reply, { isVehicleNews: isVehicleNews() })
    await takeStops(reply, { sixMonths })
  }
  await logged
}

const PAPERS = {
  TRUCKLICENSE: 'truckLicense',
  TRUCKNUMBER: 'truckNumber',
  TRAILERNUMBER: 'lteTrailerNumber',
  DRIVERENTEREDVIN: 'driverEnteredVin',
  TRAILERLICENSE: 'trailerLicense',
  TRAILERVIN: 'trailerVin',
} as const

const papersIn = (reply: Reply): Partial<Papers> =>
  Object.fromEntries(Object.entries(PAPERS).map(([field, name]) => [name, textOf(reply[field])]))

const OFFSETS = { DASHBOARDOFFSET: 'dashBoardOffset', ENGINEOFFSET: 'engineOffset' } as const

function offsetsIn(reply: Reply): Partial<Dashboard> {
  const sent = Object.entries(OFFSETS).filter(([field]) => (reply[field] ?? null) !== null)
  return Object.fromEntries(sent.map(([field, name]) => [name, wholeOf(reply[field])]))
}

/** Also with an answer that refuses the driver. */
function carryOutOrders({ RestartApp, ReloadELDFromServer }: Reply): void {
  restart(wholeOf(RestartApp))
  if (ReloadELDFromServer === undefined || ReloadELDFromServer === null) return
  logLoading.ReloadELDFromServer = isOn(ReloadELDFromServer)
  // The copy comes when the phone has nothing of its own to lose.
  if (isOn(ReloadELDFromServer))
    after('upload before the copy', 2 * SECOND, () => logUploadWanted.emit({ source: 'Force From Server' }))
}
