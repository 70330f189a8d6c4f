import { phone } from '../../../platform/phone.ts'

const INSIDE = '_blank'

const wayOf = (address: string) => (URL.canParse(address) ? new URL(address).protocol : '')

export const isWebPage = (address: string) => ['http:', 'https:'].includes(wayOf(address))

/** Where a link of the carrier's leads: out of the app, or with the target "_blank" into a window that lies over it. */
export function goToMessageLink(address: string, target = ''): void {
  const way = wayOf(address)
  if (way === 'tel:') phone.browser.call(address.slice('tel:'.length))
  else if (way === 'mailto:') phone.browser.openOutside(address)
  else if (!isWebPage(address)) return
  else if (target === INSIDE) openInside(address)
  else phone.browser.openOutside(address)
}

/** The carrier's own pages lead to "closebrowser.php" when the driver is done there. */
export function openInside(address: string): void {
  const page = phone.browser.openInside(address, (loaded) => {
    if (loaded !== address && loaded.includes('closebrowser.php')) page.close()
  })
}
