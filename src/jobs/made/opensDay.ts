import { build } from '../../core/build.ts'
import { checkElogLock } from '../../elog/certification.ts'
import { unLockELog } from '../../recording/popup/certificationGates.ts'
import { tellNotStored } from '../tellNotStored.ts'

/**
 * Call it before a day's sources or reporting locations change: the hours of service depend on them, so a certified day must be
 * unlocked first. False if the driver doesn't want that.
 */
export async function opensDay(day: number): Promise<boolean> {
  if (!build.server40 || !(await checkElogLock(day))) return true
  const answer = await unLockELog(day)
  if (answer === 'failed') tellNotStored()
  return answer === 'unlocked'
}
