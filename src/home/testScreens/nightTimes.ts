import { configNumber, setConfigSettingsStr } from '../../config/settings.ts'
import { HOUR, MINUTE } from '../../core/text/units.ts'
import { padNum2 } from '../../core/time/dateTexts.ts'
import { phone } from '../../platform/phone.ts'

export const NIGHT_TIMES = { 'Night begins': 'NIGHT_START', 'Night ends': 'NIGHT_END' } as const
type NightTime = (typeof NIGHT_TIMES)[keyof typeof NIGHT_TIMES]

const timeOf = (key: NightTime) => {
  const ms = configNumber(key)
  return { hour: Math.floor(ms / HOUR), minute: Math.floor((ms % HOUR) / MINUTE) }
}

export const nightTime = (key: NightTime) => {
  const { hour, minute } = timeOf(key)
  return `${hour}:${padNum2(minute)}`
}

export async function mytest(key: NightTime): Promise<void> {
  const picked = await phone.dialogs.pickTime(key, timeOf(key)).answer
  if (picked !== 'cancelled') await setConfigSettingsStr(key, picked.hour * HOUR + picked.minute * MINUTE)
}
