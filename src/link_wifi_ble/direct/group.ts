import { notBuilt } from '../../core/notBuilt.ts'

/** Has the device join a Wi-Fi group that the phone makes for it. */
export async function startWiFiDirect(): Promise<void> {
  notBuilt('startWiFiDirect')
}

/** The device doesn't find the group: the next one gets another name. */
export async function removeGroup(): Promise<void> {
  notBuilt('removeGroup of Wi-Fi Direct')
}
