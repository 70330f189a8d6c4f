// The carrier's banners on the home page, one after the other.
import { record } from '../../core/record.ts'
import { getFileContentAsBase64 } from '../../core/screen/tempFiles.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { type Banner, banners } from '../../records/app/banners.ts'

const { after, cancel } = ownTimers()

export const homeBanner = record<{
  position: number
  changedAt: number
  /** The banner that the driver sees, and that his tap opens. */
  shown?: Banner
  /** Pictures that were read from the phone, so that each is read only once. Key: file name. */
  images: Map<string, string>
}>(() => ({ position: 0, changedAt: 0, images: new Map() }))

/** Called with each list of banners that the carrier sends. */
export const startBanner = () => (banners.banner.length > 0 ? startRotation() : stopBanner())

const current = () => banners.banner[homeBanner.position]
const stay = () => Math.max(current().showSeconds, 1) * SECOND

/** The first banner of the new list takes the place of the shown one at once, so that a tap opens what the driver sees. */
function startRotation(): void {
  homeBanner.position = 0
  if (homeBanner.shown) void loadBanner()
  // The time of the last change still counts. Lists may come so often that otherwise no banner's time would ever be over.
  const left = homeBanner.changedAt + stay() - Date.now()
  after('next banner', Math.min(Math.max(left, SECOND), stay()), turnBanner)
}

function stopBanner(): void {
  cancel('next banner')
  homeBanner.position = 0
  homeBanner.shown = undefined
}

function turnBanner(): void {
  homeBanner.changedAt = Date.now()
  homeBanner.position = (homeBanner.position + 1) % banners.banner.length
  void loadBanner()
  after('next banner', stay(), turnBanner)
}

/** Shows the next banner. The last one stays if the next one's picture isn't on the phone yet, and while the truck moves. */
async function loadBanner(): Promise<void> {
  if (isTruckMoving()) return
  const { images } = homeBanner
  const banner = current()
  const image = images.get(banner.fileName) ?? (await getFileContentAsBase64(`cache/${banner.fileName}`))
  if (!image) return
  images.set(banner.fileName, image)
  if (banner === current()) homeBanner.shown = banner
}
