import { unfolded } from '../../core/screen/markup/markup.ts'
import { isWebPage } from '../../core/screen/markup/messageLink.ts'
import { getFileContentAsBase64 } from '../../core/screen/tempFiles.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import { phone } from '../../platform/phone.ts'
import type { Banner } from '../../records/app/banners.ts'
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

/** Puts the pictures into the banner's text. The answer is still the carrier's markup: clean it before it is shown. */
export async function withPictures({ bannerBody, fileList }: Banner): Promise<string> {
  const body = unfolded(bannerBody)
  for (const { name, itemid } of fileList) {
    const picture = await getFileContentAsBase64(`cache/${name}`)
    if (picture) body.ownerDocument.getElementById(itemid)?.setAttribute('src', picture)
  }
  return body.innerHTML
}
