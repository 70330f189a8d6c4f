import { configText, type Settings, storeSettings } from '../config/settings.ts'
import { setCompanyID, setCompanyName, setPeopleID } from '../config/signIn.ts'
import { isTrue, wholeNumber } from '../core/values.ts'
import { carrier } from '../records/carrier.ts'
import { driver } from '../records/driver.ts'
import { engineTuning } from '../records/engineTuning.ts'
import { motion } from '../records/motion.ts'
import { textOf, wholeOf } from '../server/fields.ts'
import type { Reply } from '../server/request.ts'

const ADDRESS_TEXTS = [
  'TerminalAddress',
  'TerminalCity',
  'TerminalState',
  'TerminalZip',
  'CompanyAddress',
  'CompanyCity',
  'CompanyState',
  'CompanyZip',
] as const
const ADDRESS_PLACES = ['TerminalLat', 'TerminalLon'] as const

/** Who drives, for whom, and how the app works for him: what a log-in and every later start bring. */
export async function takeDriverSettings(reply: Reply): Promise<void> {
  Object.assign(driver, {
    ProName: textOf(reply.PeopleName),
    PeopleRole: textOf(reply.PeopleRole),
    DriverID: textOf(reply.DriverID),
  })
  setCompanyID(wholeOf(reply.CompanyID))
  setPeopleID(wholeOf(reply.PeopleID))
  if (textOf(reply.CompanyName)) setCompanyName(textOf(reply.CompanyName))

  motion.BlockAppInMotion = wholeOf(reply.BlockAppInMotion) !== 0
  engineTuning.modemReadFrequency = wholeNumber(reply.ModemReadFrequency) ?? engineTuning.modemReadFrequency
  for (const name of ADDRESS_TEXTS) carrier[name] = textOf(reply[name]) || carrier[name]
  for (const name of ADDRESS_PLACES) carrier[name] = Number(reply[name]) || carrier[name]

  await storeSettings({
    COMPANY_ID: wholeOf(reply.CompanyID),
    PERSON_ID: wholeOf(reply.PeopleID),
    APP_MODE: wholeNumber(reply.AppMode),
    COURIER_MODE: isTrue(wholeOf(reply.CourierMode)),
    ...dualDevices(reply.DUAL_COMM_DEVICE_LIST),
  } as Settings)
}

const dualDevices = (models: unknown): Settings =>
  Array.isArray(models) ? { DUAL_COMM_DEVICE_LIST: JSON.stringify(models) } : {}

/** The addresses to which a driver sends his logs begin with his own. */
export async function rememberEmail(address: string): Promise<void> {
  const list = configText('SEND_EMAIL_LIST')
  if (address === '' || list.split(';').includes(address)) return
  await storeSettings({ SEND_EMAIL_LIST: list === '' ? address : `${list};${address}` })
}
