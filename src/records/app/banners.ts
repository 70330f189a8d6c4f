// The carrier's banners, which the home page shows in turn. Written by jobs/.
import { record } from '../../core/record.ts'

export type Banner = {
  /** An image in the cache. */
  fileName: string
  showSeconds: number
  /** "banner.html" is the app's page with the text below; anything else is a web address. */
  linkTo: string
  bannerPageTitle: string
  /** Holds markup. */
  bannerBody: string
  /** The page's pictures, and the elements of its text that show them. */
  fileList: { name: string; itemid: string }[]
}

export const banners = record<{ banner: Banner[] }>(() => ({ banner: [] }))
