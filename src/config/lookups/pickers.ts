import { getLanguageStr } from '../../i18n/language.ts'
import { phone } from '../../platform/phone.ts'
import { configText, setConfigSettingsStr } from '../settings.ts'

type List = 'SEND_EMAIL_LIST' | 'MY_VIN_LIST'

/** For the next time that he is asked. */
export async function remember(key: List, entry: string): Promise<void> {
  const list = configText(key)
  if (entry === '' || list.split(';').includes(entry)) return
  await setConfigSettingsStr(key, list === '' ? entry : `${list};${entry}`)
}

const listOf = (key: List) => {
  const list = configText(key)
  return list === '0' ? [''] : list.split(';')
}

/** Undefined when the driver picks none. */
async function pickFrom(entries: string[], title: string, labels = { done: 'Done', cancel: 'Cancel' }) {
  const items = entries.map((text, place) => ({ text, value: String(place) }))
  const picked = await phone.dialogs.pick({ title, items, ...labels }).answer
  return picked === 'cancelled' ? undefined : entries[Number(picked)]
}

/** An address that the driver has sent logs to; empty when he cancels, undefined when there is none. */
export async function selectEmail(title?: string): Promise<string | undefined> {
  const addresses = listOf('SEND_EMAIL_LIST')
  if (addresses.join('') === '') return undefined
  return (await pickFrom(addresses, title || 'Choose an email address')) ?? ''
}

/** A VIN that the driver has entered before, or an empty text for none; undefined when he cancels. */
export async function selectVin(): Promise<string | undefined> {
  const labels = { done: getLanguageStr('Done'), cancel: getLanguageStr('Cancel') }
  const vin = await pickFrom(['None', ...listOf('MY_VIN_LIST')], getLanguageStr('Choose a VIN'), labels)
  return vin === 'None' ? '' : vin
}
