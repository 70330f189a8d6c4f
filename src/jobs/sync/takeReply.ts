import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { logUploadWanted } from '../../elog/uploadWanted.ts'
import { followVehicle, hasJobList } from '../../papers/followVehicle.ts'
import { logLoading } from '../../records/log/logLoading.ts'
import { isOn, wholeOf } from '../../server/fields.ts'
import type { Reply } from '../../server/request.ts'
import { switchDeviceLog } from './deviceLog/logSwitch.ts'
import { noteOfficeTold } from './jobsRequest.ts'
import { countRejection, noteAcceptance } from './rejectedKeys.ts'
import { takeMessages } from './reply/officeNews.ts'
import { restart } from './reply/restartCodes.ts'
import { takeSwitches } from './reply/switches.ts'
import { forgetReport, type Report } from './report.ts'
import { followRoute, isRouteWelcome, takeStops } from './route/takeRoute.ts'

const { after } = ownTimers()

/** What was asked, which the answer belongs to. `vehicle`: how often the carrier had been told of the vehicle by then. */
export type Asked = { report: Report; sixMonths: boolean; vehicle: number }

/** `in part`: the phone couldn't take over all news, and must ask for them again. */
type Taken = 'whole' | 'in part' | 'driver refused'

export async function takeReply(reply: Reply, asked: Asked): Promise<Taken> {
  const { RESULT, KEYSTATUS } = reply
  const isAccepted = RESULT === 'SUCCESS' && KEYSTATUS === 'PASS'
  const taken = isAccepted ? accept(reply, asked) : undefined
  if (RESULT === 'SUCCESS' && KEYSTATUS === 'FAIL') void countRejection()
  carryOutOrders(reply)
  return (await taken) ?? 'driver refused'
}

async function accept(reply: Reply, { report, sixMonths, vehicle }: Asked): Promise<Taken> {
  noteOfficeTold()
  noteAcceptance()
  forgetReport(report)
  takeSwitches(reply)
  takeMessages(reply.PROMESSAGES)
  const logged = switchDeviceLog(reply)

  const isWelcome = await isRouteWelcome(reply)
  if (isWelcome) followRoute(reply)
  const isHeard = await followVehicle(reply, vehicle)
  if (isWelcome) await takeStops(reply, { sixMonths })
  await logged
  return isHeard && (isWelcome || !hasJobList(reply)) ? 'whole' : 'in part'
}

/** These orders count even in an answer that refuses the driver. */
function carryOutOrders({ RestartApp, ReloadELDFromServer }: Reply): void {
  restart(wholeOf(RestartApp))
  if (ReloadELDFromServer === undefined || ReloadELDFromServer === null) return
  logLoading.ReloadELDFromServer = isOn(ReloadELDFromServer)
  // First the phone sends what it has: the server's copy would replace it.
  if (isOn(ReloadELDFromServer))
    after('upload before the copy', 2 * SECOND, () => logUploadWanted.emit({ source: 'Force From Server' }))
}
