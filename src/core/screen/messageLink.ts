import { phone } from '../../platform/phone.ts'

const INSIDE = '_blank'

/** Where a link of the carrier's leads: out of the app, or with the target "_blank" into a window that lies over it. */
export function goToMessageLink(address: string, target = ''): void {
  const way = URL.canParse(address) ? new URL(address).protocol : ''
  if (way === 'tel:') phone.browser.call(address.slice('tel:'.length))
  else if (way === 'mailto:') phone.browser.openOutside(address)
  else if (way !== 'http:' && way !== 'https:') return
  else if (target === INSIDE) openInside(address)
  else phone.browser.openOutside(address)
}

/** The carrier's own pages lead to "closebrowser.php" when the driver is done there. */
export function openInside(address: string): void {
  const page = phone.browser.openInside(address, (loaded) => {
    if (loaded !== address && loaded.includes('closebrowser.php')) page.close()
  })
}
