import { phone } from '../../../platform/phone.ts'

const INSIDE = '_blank'

const wayOf = (address: string) => (URL.canParse(address) ? new URL(address).protocol : '')

export const isWebPage = (address: string) => ['http:', 'https:'].includes(wayOf(address))

/** Follows a link in a carrier's text. It opens outside the app, or in a window over the app if its target is "_blank". */
export function goToMessageLink(address: string, target = ''): void {
  const way = wayOf(address)
  if (way === 'tel:') phone.browser.call(address.slice('tel:'.length))
  else if (way === 'mailto:') phone.browser.openOutside(address)
  else if (!isWebPage(address)) return
  else if (target === INSIDE) openInside(address)
  else phone.browser.openOutside(address)
}

/** Opens a page over the app. It closes at "closebrowser.php": so the carrier's pages say that the driver is done. */
export function openInside(address: string): void {
  const page = phone.browser.openInside(address, (loaded) => {
    if (loaded !== address && loaded.includes('closebrowser.php')) page.close()
  })
}
