import {
  checkResponseConnectionStatus,
  getLastJobGetTime,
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
import { chooseServers } from '../../server/hosts/serverChoice.ts'
import { exchange } from '../../server/request.ts'
import { completeRoute } from '../made/routeDays.ts'
import { jobsRequest } from './jobsRequest.ts'
import { forgetRejections, isKeyDoubted, isKeyUnsettled } from './rejectedKeys.ts'
import { presentReport } from './report.ts'
import { takeReply } from './takeReply.ts'

const { after } = ownTimers()

/**
 * How soon to ask again after a rejected key. First after a second: a driver who has worked on another phone reads old hours here,
 * and must know soon. Then every ten seconds, to give a server's mishap some time.
 */
const afterRejection = () => (isKeyDoubted() ? 10 * SECOND : SECOND)

export type JobsWish = {
  /** The whole list comes, even if nothing has changed. */
  forceDownload?: boolean
  /** Asked for at once, not only once a minute. */
  fullJobComm?: boolean
  /** The route days of half a year come and replace those on the phone. */
  sixMonths?: boolean
}

/** One request after the other. The carrier sends news of the route once: if an older list came last, it would stay for good. */
const requests = record(() => ({
  inTurn: turns(),
  waiting: new Map<string, Promise<boolean>>(),
  /** An answer was lost, or the phone could take only a part of it: the next request must ask for the whole list. */
  mayLackNews: false,
}))

/**
 * Asks the carrier for the driver's route and jobs, and for its orders to the phone. Once a minute at most, unless with
 * `fullJobComm`. Equal wishes that come while a request is under way share the next one. Resolves when the answer has been taken
 * in; false if there was none, or it refused the driver.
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
  // `isTooSoon` also copes with a clock that was set back meanwhile.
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
  // Another driver may have signed in meanwhile. These would be the last one's truck and jobs.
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

/** After a sign-in, the carrier may need some seconds before it knows the driver's jobs: this asks up to eleven times. */
export async function getFirstJobs(): Promise<void> {
  for (let tries = 0; tries < 11 && !(await getJobs(WHOLE_LIST)); tries++) await wait(5 * SECOND)
}

/** The carrier can't be reached: the phone makes the route by itself. */
async function goOnWithout(why: string): Promise<void> {
  if (build.liteVer) void chooseServers()
  forgetRejections()
  deviceLog(`[js] Failed getting Job Assignments ${why}`)
  await completeRoute()
}
