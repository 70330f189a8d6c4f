import { configText } from '../config/settings.ts'
import { phone } from '../platform/phone.ts'

/** Some models hold the link to the engine device beside one to the internet. The carrier's server names them. */
export async function isDualCommunicationDevice(): Promise<boolean> {
  const { model } = await phone.device.details()
  const list = configText('DUAL_COMM_DEVICE_LIST')
  const models: string[] = list ? JSON.parse(list) : []
  return models.some((name) => model.includes(name))
}
