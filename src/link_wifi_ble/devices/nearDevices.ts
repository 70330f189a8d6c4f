import { configText, setConfigSettingsStr } from '../../config/settings.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import type { WifiNetwork } from '../../platform/links/wifi.ts'
import { engineLink, type NearbyDevice } from '../../records/engine/engineLink.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { KavrinWifiWizard, unquoted } from '../wifi/wifiControl.ts'
import { addressOf, type Device, isIoSixName, isSameDevice, nameOf, serialOf } from './names.ts'

export const entryOf = (name: string) => engineLink.iOSixNetworks.find(({ sn }) => isSameDevice(sn, name))

/** A device that Bluetooth LE knows of joins the list, with the phone's own id for it where that isn't its address. */
export function listDevice({ id, serial }: Device): void {
  if (!entryOf(serial)) engineLink.iOSixNetworks.push(known(nameOf(serial)))
  if (id !== addressOf(serial)) entryOf(serial)!.iOSID = id
}

const known = (SSID: string): NearbyDevice => ({
  SSID,
  sn: serialOf(SSID),
  saved: true,
  level: 1,
  iOSID: entryOf(SSID)?.iOSID ?? '',
})

/** Lists the devices near the phone anew, and takes the only one that the phone knows while none is chosen. */
export async function initializeIoSix(): Promise<void> {
  const scanned = await KavrinWifiWizard.getScanResults()
  if (scanned.ok) {
    engineLink.iOSixNetworks = devicesAround(scanned.value)
    await getWifiList()
  }
  const saved = engineLink.iOSixNetworks.filter(({ saved }) => saved)
  if (saved.length !== 1 || configText('MODEM_NAME')) return
  const [{ SSID, sn }] = saved
  deviceLog(`initializeIoSix: set MODEM_NAME to ${SSID}`)
  deviceLog(`initializeIoSix: set MODEM_SN to ${sn}`)
  await Promise.all([setConfigSettingsStr('MODEM_NAME', SSID), setConfigSettingsStr('MODEM_SN', sn)])
}

function devicesAround(scanned: WifiNetwork[]): NearbyDevice[] {
  const paired = tabletPair.assetID && tabletPair.fobID ? [nameOf(tabletPair.fobID)] : []
  const heard = engineLink.IOSixBLEInRangeList.filter((name) => isIoSixName(name) && !paired.includes(name))
  const overWifi = scanned
    .filter(({ name, signal }) => isIoSixName(name) && signal >= 0)
    .map(({ name, signal }) => ({ ...known(name), saved: false, level: signal }))
  return [...[...heard, ...paired].map(known), ...overWifi].filter(
    ({ SSID }, place, all) => all.findIndex((other) => other.SSID === SSID) === place,
  )
}

/** Marks the listed devices whose network the phone has saved. */
async function getWifiList(): Promise<void> {
  const names = await KavrinWifiWizard.listNetworks()
  if (!names.ok) return deviceLog(`getWifiList: listNetworks failed: ${names.why}`)
  const saved = names.value.map(unquoted)
  for (const device of engineLink.iOSixNetworks) device.saved ||= saved.includes(device.SSID)
}

/** What the settings hold of the chosen device. A part that isn't given stays. */
export function storeModem(modem: { name?: string; serial?: string; address?: string }): void {
  void setConfigSettingsStr('MODEM_NAME', modem.name)
  void setConfigSettingsStr('MODEM_SN', modem.serial)
  void setConfigSettingsStr('MODEM_ADDRESS', modem.address)
}

export const forgetModem = () => storeModem({ name: '', serial: '', address: '' })
export const getModemSNLen = () => configText('MODEM_SN').length
