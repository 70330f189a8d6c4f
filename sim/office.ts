import { onTestFinished } from 'vitest'
import { GET_JOBS } from '../src/core/commands.ts'
import { getJobs, WHOLE_LIST } from '../src/jobs/sync/getJobs.ts'
import { routeStored } from '../src/papers/saveRouteDetails.ts'
import { vehicleList } from '../src/papers/upload/officeFirst.ts'
import { uploadRouteDetails } from '../src/papers/upload/uploadRouteDetails.ts'
import { appState } from '../src/records/app/appState.ts'
import type { Reply } from '../src/server/request.ts'
import { openCarrier } from './carrier/carrier.ts'
import { driverPhone, signIn } from './carrier/driverPhone.ts'
import { pack, unpack } from './carrier/envelope.ts'
import { steppedTime } from './time.ts'

const YES = { RESULT: 'SUCCESS', KEYSTATUS: 'PASS', NOCHANGE: 'T' }

/** A signed-in driver, and an office that answers each request for the job list with `says`. Undefined: with nothing. */
export async function office() {
  const carrier = openCarrier()
  const phone = await driverPhone(carrier)
  signIn(carrier.driver('Dale'))
  const time = steppedTime('2026-06-10T09:00')
  appState.memorySnapShotLoaded = true
  vehicleList.ask = () => getJobs(WHOLE_LIST)
  onTestFinished(routeStored.on(() => void uploadRouteDetails()))

  const office = {
    phone,
    time,
    carrier,
    asked: [] as Reply[],
    says: {} as Reply | undefined,
    /** What happens between a request for the job list and its answer. */
    meanwhile: async (): Promise<void> => undefined,
  }
  phone.http.server = async (url, body) => {
    const { fields, compressed } = unpack(body)
    if (fields.FUNC !== GET_JOBS) return carrier.answer(url, body)
    office.asked.push(fields)
    await office.meanwhile()
    return office.says && pack({ ...YES, ...office.says }, compressed)
  }
  return office
}
