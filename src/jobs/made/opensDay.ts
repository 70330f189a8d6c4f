import { build } from '../../core/build.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { unLockELog } from '../../recording/popup/certificationGates.ts'
import { tellNotStored } from '../tellNotStored.ts'

/**
 * By its sources and reporting locations a log day is judged, so a certified one is unlocked before they change. False when
 * the driver leaves it as it is.
 */
export async function opensDay(day: number): Promise<boolean> {
  if (!build.server40 || !(await checkElogLock(day))) return true
  const answer = await unLockELog(day)
  if (answer === 'failed') tellNotStored()
  return answer === 'unlocked'
}
