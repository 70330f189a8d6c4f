import { build } from '../../core/build.ts'
import { openInside } from '../../core/screen/markup/messageLink.ts'
import { isIos } from '../../link_wifi_ble/linkState.ts'
import { phone } from '../../platform/phone.ts'
import { getMainAPIServer } from '../../server/hosts/addresses.ts'

/** What is new in this major version, as a paper. Another app shows it, but on an iPhone. */
export async function showVersion3(): Promise<void> {
  const address = `${getMainAPIServer()}/app/docs/new_in_v3_${build.liteVer ? 'lte' : 'pro'}.pdf`
  if (await isIos()) openInside(address)
  else phone.browser.openOutside(address)
}
