import { isIos } from '../../link_wifi_ble/linkState.ts'

/** How a spoken note's file ends. */
export const audioFileType = async () => ((await isIos()) ? '.wav' : '.mp3')
