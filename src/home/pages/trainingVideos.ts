import { record } from '../../core/record.ts'
import { isWebPage } from '../../core/screen/markup/messageLink.ts'
import { allowDeviceWifi, holdOffDeviceWifi } from '../../link_wifi_ble/wifiTurns.ts'
import { getMobileVideos, type TrainingVideo } from '../../server/lists/onDemand.ts'

/** What the carrier named last stays while there is no network. */
export const training = record(() => ({ trainingVideos: [] as TrainingVideo[], isAsking: false }))

/** The address, if it is one of the web. */
export const trustSrc = (address: string): string | undefined => (isWebPage(address) ? address : undefined)

/** The engine device's own network leads to no video: it waits until the page closes. */
export async function openTrainingVideos(): Promise<void> {
  training.isAsking = true
  try {
    await holdOffDeviceWifi()
    training.trainingVideos = (await getMobileVideos()) ?? training.trainingVideos
  } finally {
    training.isAsking = false
  }
}

export const doneWatchingVideos = allowDeviceWifi
