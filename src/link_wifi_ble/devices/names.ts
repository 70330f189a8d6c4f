import { build } from '../../core/build.ts'
import { hexOfAdvertised } from '../../core/bytes/bytes.ts'
import type { LeDevice } from '../../platform/links/bluetoothLe.ts'
import { IOSIX, type NearbyDevice, PT30 } from '../../records/engine/engineLink.ts'

/** `id` is what the phone's Bluetooth connects to. The serial is empty where the phone doesn't tell it. */
export type Device = Pick<NearbyDevice, 'id' | 'serial' | 'make'>

export const IOSIX_NAME = 'IOSiX ELD'
export const PT30_NAME = 'PT'
const BEFORE_SERIAL = `${IOSIX_NAME}: `
const ADDRESS = /^[0-9A-F]{2}(:[0-9A-F]{2}){5}$/i

export const isIoSixName = (name: string) => name.includes(IOSIX_NAME)
export const nameOf = (serial: string) => BEFORE_SERIAL + serial

/** Takes a name ("IOSiX ELD: 98CDAC5E0118"), an address or a serial: `MODEM_NAME` may hold any of them. */
export const serialOf = (name: string) => name.replace(IOSIX_NAME, '').replaceAll(':', '').trim()

export const addressOf = (serial: string) => serialOf(serial).toUpperCase().match(/..?/g)?.join(':') ?? ''

export const isSameDevice = (one: string, other: string) =>
  serialOf(one).toUpperCase() === serialOf(other).toUpperCase()

/** The serial of such a device is its Bluetooth address, 12 characters. An older one has a short number. */
export const isSecondGeneration = (name: string) => serialOf(name).length >= 12

/** The serial stands in the advertised data, or else in the name, or else it is the address. */
export function deviceOf({ id, name, advertised }: LeDevice): Device {
  const isPt30 = build.pacificTrackEnabled && name.includes(PT30_NAME)
  const make = isIoSixName(name) ? IOSIX : isPt30 ? PT30 : undefined
  const advertisedSerial = make === IOSIX ? hexOfAdvertised(advertised.slice().buffer) || serialOf(name) : ''
  return { id, serial: advertisedSerial || (ADDRESS.test(id) ? serialOf(id) : ''), make }
}
