// Which device is tried first? Whoever searches or connects, over Wi-Fi or Bluetooth LE, asks here.
import { isConfirmTruckChange } from '../../config/facts/engineDevice.ts'
import { configText } from '../../config/settings.ts'
import { isNear } from '../../engine/motion/truck/ride.ts'
import { appState } from '../../records/app/appState.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { checkFob, listedDevice, whoseDevice } from './fobCheck.ts'
import { isSecondGeneration, serialOf } from './names.ts'
import { mayBeOnBoard, whoseNamed } from './nearDevices.ts'
import { deviceOfDriver } from './ownPairing.ts'

/** Serials; empty for none. */
export type KnownDevices = {
  tablets: string
  pairedByDriver: string
  /** Heard lately, and not known to be in another truck. */
  near: { serial: string; isHis: boolean; wasLinked: boolean }[]
  /** The chosen device, if the carrier wants the driver asked before another one takes its place. */
  usual: string
  /** Chosen or linked before. Some phones hear nothing, and connect all the same. */
  unheard: string[]
}

/** A truck stop is full of devices: the one that most surely sits in the driver's truck comes first. */
export const triedFirst = ({ tablets, pairedByDriver, near, usual, unheard }: KnownDevices): string =>
  [
    tablets,
    pairedByDriver,
    near.find(({ isHis }) => isHis)?.serial,
    near.find(({ wasLinked }) => wasLinked)?.serial,
    usual,
    near[0]?.serial,
    ...unheard,
  ].find(Boolean) ?? ''

/**
 * The serial of the device to try first; empty for none. If the carrier doesn't allow that one, it is the route truck's.
 */
export function deviceToTry(): string {
  if (appState.adminMode) return serialOf(engineLink.searchingForVinID)
  const first = triedFirst(knownDevices())
  return serialOf(checkFob(first) ? first : listedDevice())
}

const knownDevices = (): KnownDevices => ({
  tablets: tabletPair.fobID,
  pairedByDriver: deviceOfDriver(),
  near: engineLink.devices
    .filter((device) => isNear(device) && mayBeOnBoard(device))
    .map((device) => ({ ...device, isHis: whoseDevice(device) === 'his' })),
  usual: isConfirmTruckChange() ? configText('MODEM_NAME') : '',
  // The serial of a second-generation device is its address: the phone can connect to it unheard.
  unheard: [
    configText('MODEM_SN'),
    configText('LAST_MODEM_ADDRESS_DRIVING'),
    configText('LAST_MODEM_ADDRESS'),
  ].filter((name) => isSecondGeneration(name) && whoseNamed(name) !== 'other'),
})
