import { phone } from '../../platform/phone.ts'
import { refused } from '../../platform/tried.ts'

const ABSENT = refused('failed', 'This phone has no choice of network')

/** The engine device at `address` is reached over its own Wi-Fi from now on; everything else keeps to the cellular network. */
export const setIoSixWifi = async (address: string) => phone.networkBinder?.route(address) ?? ABSENT
export const releaseIoSixWifi = async () => phone.networkBinder?.release() ?? ABSENT
