import { getPeopleID } from '../../config/signIn.ts'
import { isLogInDoubt } from '../../elog/joinedLog.ts'
import { isLogDay, unsentDays } from '../../upload/log/logDays.ts'
import { uploadELD } from '../../upload/log/logUpload.ts'

/** Does nothing while the log is in doubt: an upload would fetch the server's copy first, and the login isn't ready for that. */
export async function sendWaitingDays(source: string): Promise<void> {
  if (isLogInDoubt(getPeopleID())) return
  const days = (await unsentDays(getPeopleID())) ?? []
  // With the home terminal of the last driver, these days would begin at another hour: then they wait.
  if (days.length > 0 && days.every(isLogDay)) await uploadELD(source)
}
