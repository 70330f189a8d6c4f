import {
  checkResponseConnectionStatus,
  getLastJobGetTime,
  setConnectionStatus,
  setLastJobGetTime,
} from '../../config/serverContact.ts'
import { getPeopleID, isSignedIn } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { GET_JOBS } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { ownTimers, wait } from '../../core/time/timers.ts'
import { isTooSoon } from '../../core/time/timeSince.ts'
import { vehicleTold } from '../../papers/upload/uploadRouteDetails.ts'
import { turns } from '../../platform/turns.ts'
import { jobList } from '../../records/route/jobList.ts'
import { getApiServer } from '../../server/hosts/serverChoice.ts'
import { exchange } from '../../server/request.ts'
import { completeRoute } from '../made/routeDays.ts'
import { jobsRequest } from './jobsRequest.ts'
import { forgetRejections, isKeyDoubted, isKeyUnsettled } from './rejectedKeys.ts'
import { presentReport } from './report.ts'
import { takeReply } from './takeReply.ts'

const { after } = ownTimers()

/** The driver may have come back to this phone and read old hours, until he is told; a server's mishap needs some time. */
const afterRejection = () => (isKeyDoubted() ? 10 * SECOND : SECOND)

export type JobsWish = {
  /** The whole list comes, also where nothing has changed. */
  forceDownload?: boolean
  /** Asked for by itself, and not by the minute. */
  fullJobComm?: boolean
  /** The route days of half a year come, and take the place of those that the phone holds. */
  sixMonths?: boolean
}

/** The carrier sends news of the route once. An earlier list that came after a later one would take its place for good. */
const requests = record(() => ({
  inTurn: turns(),
  waiting: new Map<string, Promise<boolean>>(),
  /** With an answer that was lost, or that the phone could take in part only. */
  mayLackNews: false,
}))

/**
 * Asks for the driver's route and jobs, and for whatever else the carrier steers the phone by. Once a minute at most, unless
 * it is asked for by itself. However many want the same while a list is on its way, one more follows. Resolves when the answer
 * has been taken in; with false when none came that counts.
 */
export function getJobs(wish: JobsWish = {}): Promise<boolean> {
  const { inTurn, waiting } = requests
  const name = JSON.stringify(wish)
  const next =
    waiting.get(name) ??
    inTurn(() => {
      waiting.delete(name)
      return exchangeJobs(wish)
    })
  waiting.set(name, next)
  return next
}

async function exchangeJobs({ forceDownload, fullJobComm, sixMonths }: JobsWish): Promise<boolean> {
  // A clock that was set back must not halt it until it has caught up.
  const isEarly = isTooSoon(getLastJobGetTime(), MINUTE)
  if (!isSignedIn() || (isEarly && !fullJobComm)) return false
  setLastJobGetTime(Date.now())

  const driver = getPeopleID()
  const isStillHere = () => isSignedIn() && getPeopleID() === driver
  const asked = {
    report: presentReport(),
    sixMonths: sixMonths || jobList.joblistAll.length === 0,
    vehicle: vehicleTold.times,
  }
  const fields = await jobsRequest(asked, forceDownload || requests.mayLackNews ? 'T' : 'F')
  // These would be the last driver's truck and jobs.
  if (!isStillHere()) return false
  const answer = await exchange(GET_JOBS, fields)
  if (!isStillHere()) return false
  if (!answer.ok) {
    requests.mayLackNews ||= checkConnection()
    await goOnWithout(answer.detail ?? answer.why)
    return false
  }
  checkResponseConnectionStatus(answer.value)
  const taken = await takeReply(answer.value, asked)
  await completeRoute()
  if (isKeyUnsettled()) after('rejected key', afterRejection(), () => void getJobs({ fullJobComm: true }))
  if (taken === 'driver refused') return false
  requests.mayLackNews = taken === 'in part'
  return true
}

export const WHOLE_LIST = { forceDownload: true, fullJobComm: true }

/** The carrier may have let the driver in just now, and not know his jobs yet. */
export async function getFirstJobs(): Promise<void> {
  for (let tries = 0; tries < 11 && !(await getJobs(WHOLE_LIST)); tries++) await wait(5 * SECOND)
}

/** The carrier can't be reached: the driver works the route that the phone makes for him. */
async function goOnWithout(why: string): Promise<void> {
  setConnectionStatus(false)
  if (build.liteVer) void getApiServer()
  forgetRejections()
  deviceLog(`[js] Failed getting Job Assignments ${why}`)
  await completeRoute()
}
