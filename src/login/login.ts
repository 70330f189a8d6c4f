import { getAppNumericVer } from '../config/facts/version.ts'
import { setConfigSettingsStr } from '../config/settings.ts'
import { build } from '../core/build.ts'
import { GET_ELDUSER_SETTINGS } from '../core/commands.ts'
import { deviceLog } from '../core/deviceLog.ts'
import { checkConnection, connection } from '../core/screen/connection.ts'
import { SECOND } from '../core/text/units.ts'
import { lastPosition } from '../records/route/lastPosition.ts'
import { deviceDetails } from '../server/deviceDetails.ts'
import { numberOf, textOf, wholeOf } from '../server/fields.ts'
import { chooseServers } from '../server/hosts/serverChoice.ts'
import { exchange, type Reply } from '../server/request.ts'
import { noteLoginBegun, noteLoginEnded } from './kept/keptLog.ts'

export type LoginForm = {
  email: string
  password: string
  /** The password once more, for a new account only. */
  retyped: string
  isNew: boolean
}

export type LoginAnswer =
  | { result: 'accepted'; reply: Reply }
  | { result: 'on another device'; peopleID: number }
  | { result: 'refused'; message: string }
  | { result: 'outdated' | 'no answer' | 'not stored' }

export type FormProblem = 'no email' | 'bad email' | 'no password' | 'not retyped'

/** The first reason why the form can't be sent; undefined if it can. */
export function formProblem({ email, password, retyped, isNew }: LoginForm): FormProblem | undefined {
  if (email === '') return 'no email'
  if (email.includes(' ')) return 'bad email'
  if (isNew) return password !== retyped || password.trim() === '' ? 'not retyped' : undefined
  return password.trim() === '' ? 'no password' : undefined
}

/**
 * Asks the server to let the driver in. Stores nothing of its answer, so that a refused phone stays as it was.
 * `force`: sign in here although the driver is signed in on another device.
 */
export async function askToLogin(form: LoginForm, { force = false } = {}): Promise<LoginAnswer> {
  await setConfigSettingsStr('USER_EMAIL', form.email)
  if (!(await noteLoginBegun())) return { result: 'not stored' }
  const timeoutMs = build.liteVer || checkConnection() ? 30 * SECOND : SECOND
  const reply = await exchange(GET_ELDUSER_SETTINGS, await loginFields(form, force), { timeoutMs })
  if (!reply.ok) {
    deviceLog(`CATCH Failed status ${reply.detail ?? reply.why}`)
    void chooseServers()
    return { result: 'no answer' }
  }
  const answer = answerOf(reply.value)
  if (answer.result === 'refused' || answer.result === 'on another device') await noteLoginEnded()
  return answer
}

async function loginFields(form: LoginForm, force: boolean): Promise<Reply> {
  return {
    PEOPLEMAIL: form.email,
    ELDPASSWORD: form.password,
    MOBILE_DETAILS: JSON.stringify(await deviceDetails()),
    ELDCREATE: form.isNew ? 'C' : '',
    LAT: lastPosition.lat,
    LON: lastPosition.lon,
    FORCE_LOGIN: force ? 1 : undefined,
  }
}

function answerOf(reply: Reply): LoginAnswer {
  if (reply.RESULT !== 'SUCCESS' || reply.KEYSTATUS !== 'PASS') {
    void chooseServers()
    return { result: 'refused', message: textOf(reply.MSG) }
  }
  if (reply.MISSING_LOGOUT) return { result: 'on another device', peopleID: wholeOf(reply.PEOPLEID) }
  if (isOutdated(reply)) return { result: 'outdated' }
  // Without an id and a key, the log that is written from now on would belong to nobody.
  const isWhole = wholeOf(reply.PeopleID) > 0 && textOf(reply.USERKEY) !== ''
  return isWhole ? { result: 'accepted', reply } : { result: 'no answer' }
}

/** False on the engine device's own Wi-Fi, as the driver couldn't download the new version there. */
const isOutdated = ({ RELEASED_VERSION }: Reply) =>
  !connection.iOSixWifiConnection && getAppNumericVer() < numberOf(RELEASED_VERSION)
