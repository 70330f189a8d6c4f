import { isWebPage } from '../../core/screen/markup/messageLink.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { phone } from '../../platform/phone.ts'
import { openPage } from '../navigation.ts'
import { homeBanner } from './rotation.ts'

const OWN_PAGE = 'banner.html'

/** Opens what the tapped banner leads to: a page in the app, or one on the web. */
export async function goToBannerURL(): Promise<void> {
  const banner = homeBanner.shown
  if (!banner) return
  if (banner.linkTo === OWN_PAGE) return openPage('banner', { banner })
  if (isWebPage(banner.linkTo) && !mustWait()) phone.browser.openOutside(banner.linkTo)
}
