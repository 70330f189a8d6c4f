import { configText, setConfigSettingsStr } from '../settings.ts'

/** Keeps an address among those that the driver can send his logs to. */
export async function rememberEmail(address: string): Promise<void> {
  const list = configText('SEND_EMAIL_LIST')
  if (address === '' || list.split(';').includes(address)) return
  await setConfigSettingsStr('SEND_EMAIL_LIST', list === '' ? address : `${list};${address}`)
}
