import { record } from '../../core/record.ts'
import { isWebPage } from '../../core/screen/markup/messageLink.ts'
import { allowDeviceWifi, holdOffDeviceWifi } from '../../link_wifi_ble/wifiTurns.ts'
import { getMobileVideos, type TrainingVideo } from '../../server/lists/onDemand.ts'

/** The list of the last answer stays while there is no network. */
export const training = record(() => ({ trainingVideos: [] as TrainingVideo[], isAsking: false }))

/** The address if it begins with http or https; undefined for any other. */
export const trustSrc = (address: string): string | undefined => (isWebPage(address) ? address : undefined)

/** While the page is open, the phone stays off the engine device's Wi-Fi, which leads to no video. */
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
