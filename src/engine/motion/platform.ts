import { record } from '../../core/record.ts'
import { phone } from '../../platform/phone.ts'

/** The phone tells its make only after a while, and a tap or a tick can't wait for it. */
export const handset = record(() => ({ isAndroid: false }))

export async function learnPlatform(): Promise<void> {
  handset.isAndroid = (await phone.device.details()).platform === 'Android'
}
