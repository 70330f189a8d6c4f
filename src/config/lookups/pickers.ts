import { phone } from '../../platform/phone.ts'
import { configText, setConfigSettingsStr } from '../settings.ts'

type List = 'SEND_EMAIL_LIST' | 'MY_VIN_LIST'

/** Adds an entry that the driver has typed, so that he can pick it next time. */
export async function remember(key: List, entry: string): Promise<void> {
  const entries = new Set([...listOf(key), entry])
  await setConfigSettingsStr(key, [...entries].filter(Boolean).join(';'))
}

/** A stored 0 is an empty list, too. */
const storedList = (key: List) => (configText(key) === '0' ? '' : configText(key))

const listOf = (key: List) => storedList(key).split(';')

/** Has the driver pick one of the entries. `present`: the one that stands there already. Undefined if he cancels. */
export async function pickFrom(entries: string[], title: string, present?: string) {
  const items = entries.map((text, place) => ({ text, value: String(place) }))
  const preset = present === undefined ? undefined : String(entries.indexOf(present))
  const picked = await phone.dialogs.pick({ title, items, preset }).answer
  return picked === 'cancelled' ? undefined : entries[Number(picked)]
}

/** Has the driver pick an address that he has sent logs to. Empty if he cancels, undefined if there is none to pick. */
export async function selectEmail(title?: string): Promise<string | undefined> {
  const addresses = listOf('SEND_EMAIL_LIST')
  if (addresses.join('') === '') return undefined
  return (await pickFrom(addresses, title || 'Choose an email address')) ?? ''
}

/** Has the driver pick a VIN that he has entered before. Empty if he picks "None", undefined if he cancels. */
export async function selectVin(): Promise<string | undefined> {
  const vin = await pickFrom(['None', ...listOf('MY_VIN_LIST')], 'Choose a VIN')
  return vin === 'None' ? '' : vin
}
