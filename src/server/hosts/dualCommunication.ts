import { configText } from '../../config/settings.ts'
import { fromJson } from '../../core/values.ts'
import { phone } from '../../platform/phone.ts'
import { listOf, textOf } from '../fields.ts'

/** Whether this phone can use the engine device's Wi-Fi and the internet at the same time. The carrier's server lists such models. */
export async function isDualCommunicationDevice(): Promise<boolean> {
  const { model } = await phone.device.details()
  const names = listOf(fromJson(configText('DUAL_COMM_DEVICE_LIST'))).map(textOf)
  return names.some((name) => name !== '' && model.includes(name))
}
