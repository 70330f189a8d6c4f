import { isIos } from '../../link_wifi_ble/linkState.ts'

/** The ending of the name of a spoken note's file. */
export const audioFileType = async () => ((await isIos()) ? '.wav' : '.mp3')
