/*
 * Checks the connection and the address before it asks the server for a password mail, so that
 * neither failure costs a request, and reduces the reply to what the page can tell the driver.
 */
import { RESET_PASSWORD } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { checkConnection } from '../../core/screen/connection.ts'
import { SECOND } from '../../core/text/units.ts'
import { chooseServers } from '../../server/hosts/serverChoice.ts'
import { request } from '../../server/request.ts'

export type PasswordAnswer =
  { result: 'sent' | 'no network' | 'no email' | 'no answer' } | { result: 'refused'; message: string }

/** The carrier's server mails the driver a way to a new password. */
export async function askForPassword(email: string): Promise<PasswordAnswer> {
  if (!checkConnection()) return { result: 'no network' }
  // Rules out an empty address, spaces and a start with @ or a dot; `dale` without a domain
  // passes.
  if (!/^[^\s@.]\S*$/.test(email)) return { result: 'no email' }
  const reply = await request(RESET_PASSWORD, { EMAIL: email }, { timeoutMs: 5 * SECOND })
  if (reply.ok) return { result: 'sent' }
  if (reply.why === 'refused' || reply.why === 'key rejected')
    return { result: 'refused', message: reply.detail ?? '' }
  deviceLog('[js] Failed reset password ')
  void chooseServers()
  return { result: 'no answer' }
}
