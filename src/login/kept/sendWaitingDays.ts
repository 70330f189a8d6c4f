import { getPeopleID } from '../../config/signIn.ts'
import { isLogInDoubt } from '../../elog/joinedLog.ts'
import { isLogDay, unsentDays } from '../../upload/log/logDays.ts'
import { uploadELD } from '../../upload/log/logUpload.ts'

/** On a phone without a log, or with one in doubt, an upload would first fetch the server's, before a login is ready for it. */
export async function sendWaitingDays(source: string): Promise<void> {
  if (isLogInDoubt(getPeopleID())) return
  const days = (await unsentDays(getPeopleID())) ?? []
  // The clock may still be that of the driver who had the phone last.
  if (days.length > 0 && days.every(isLogDay)) await uploadELD(source)
}
