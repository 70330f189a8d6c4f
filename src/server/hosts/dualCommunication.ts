import { configText } from '../../config/settings.ts'
import { fromJson } from '../../core/values.ts'
import { phone } from '../../platform/phone.ts'
import { listOf, textOf } from '../fields.ts'

/** Some models hold the link to the engine device beside one to the internet. The carrier's server names them. */
export async function isDualCommunicationDevice(): Promise<boolean> {
  const { model } = await phone.device.details()
  const names = listOf(fromJson(configText('DUAL_COMM_DEVICE_LIST'))).map(textOf)
  return names.some((name) => name !== '' && model.includes(name))
}
