import { phone } from '../../platform/phone.ts'
import { refused } from '../../platform/tried.ts'

const ABSENT = refused('failed', 'This phone has no choice of network')

/** Sends what goes to the engine device over its own Wi-Fi, while all else keeps the cellular link. */
export const setIoSixWifi = async (address: string) => phone.networkBinder?.route(address) ?? ABSENT
export const releaseIoSixWifi = async () => phone.networkBinder?.release() ?? ABSENT
