/*
 * Spreads one server reply over the places where the app keeps what it knows of the driver: the
 * records in memory, the stored settings and the sign-in identity. Most values are first turned
 * into undefined when they are missing or blank, which marks them as not given, so a sparse reply
 * doesn't wipe what is known. The settings are written before the identity is set, because the
 * identity is read back from them.
 */
import { remember } from '../config/lookups/pickers.ts'
import { configNumber, configText, storeSettings } from '../config/settings.ts'
import { setCompanyID, setCompanyName, setPeopleID } from '../config/signIn.ts'
import { wholeNumber } from '../core/values.ts'
import { appUpdate } from '../records/app/appUpdate.ts'
import { carrier } from '../records/carrier/carrier.ts'
import { driver } from '../records/carrier/driver.ts'
import { engineTuning } from '../records/engine/engineTuning.ts'
import { motion } from '../records/engine/motion.ts'
import { isOn, numberOf, textOf, wholeOf } from '../server/fields.ts'
import type { Reply } from '../server/request.ts'
import { assignGiven } from '../server/settings/settingsRecords.ts'

const ADDRESSES = [
  'TerminalAddress',
  'TerminalCity',
  'TerminalState',
  'TerminalZip',
  'CompanyAddress',
  'CompanyCity',
  'CompanyState',
  'CompanyZip',
]

/**
 * A coordinate of 0 counts as not given, like one that can't be read.
 */
const PLACES = ['TerminalLat', 'TerminalLon', 'CompanyLat', 'CompanyLon']

/** Takes the driver's name, his carrier and his settings from the server. A field that the answer lacks keeps its value. */
export async function takeDriverSettings(reply: Reply): Promise<void> {
  // Blank text becomes undefined too, so an empty field in the reply can't erase a known value.
  const said = (name: string) => textOf(reply[name]) || undefined
  assignGiven(driver, {
    PeopleRole: said('PeopleRole'),
    DriverID: said('DriverID'),
  })
  assignGiven(carrier, {
    ...Object.fromEntries(ADDRESSES.map((name) => [name, said(name)])),
    ...Object.fromEntries(PLACES.map((name) => [name, numberOf(reply[name]) || undefined])),
  })
  if (said('CompanyName')) setCompanyName(textOf(reply.CompanyName))
  const { BlockAppInMotion, CourierMode, DUAL_COMM_DEVICE_LIST: phones } = reply
  if (BlockAppInMotion !== undefined) motion.BlockAppInMotion = isOn(BlockAppInMotion)
  appUpdate.updateAppFromServer = isOn(reply.UpdateAppFromServer)
  assignGiven(engineTuning, { modemReadFrequency: wholeNumber(reply.ModemReadFrequency) })

  await storeSettings({
    PERSON_ID: wholeOf(reply.PeopleID) || undefined,
    COMPANY_ID: wholeOf(reply.CompanyID) || undefined,
    USER_EMAIL: said('UserEmail'),
    APP_MODE: wholeNumber(reply.AppMode),
    COURIER_MODE: CourierMode === undefined ? undefined : Number(isOn(CourierMode)),
    DUAL_COMM_DEVICE_LIST: Array.isArray(phones) ? JSON.stringify(phones) : undefined,
  })
  // Read from the settings and not from the reply: without a PeopleID in the reply, the ID stored
  // earlier stays in force. This needs the finished `storeSettings` above.
  setPeopleID(configNumber('PERSON_ID'))
  setCompanyID(configNumber('COMPANY_ID'))
  await remember('SEND_EMAIL_LIST', configText('USER_EMAIL'))
}
