// The carrier's banners on the home page, one after the other.
import { record } from '../../core/record.ts'
import { getFileContentAsBase64 } from '../../core/screen/tempFiles.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isTruckMoving } from '../../engine/motion/speeds.ts'
import { type Banner, banners } from '../../records/app/banners.ts'
import { motion } from '../../records/engine/motion.ts'

const { after, cancel } = ownTimers()

export const homeBanner = record<{
  position: number
  changedAt: number
  /** What the driver sees, and what his tap opens. */
  shown?: Banner
  /** By file name. One that was read from the phone is never read anew, nor drawn from its file again. */
  images: Map<string, string>
}>(() => ({ position: 0, changedAt: 0, images: new Map() }))

/** With each list that the carrier sends, from its first one on. */
export const startBanner = () => (banners.banner.length > 0 ? startRotation() : stopBanner())

const current = () => banners.banner[homeBanner.position]
const stay = () => Math.max(current().showSeconds, 1) * SECOND

/** What is on the screen makes way at once, so that a tap opens what the driver sees. */
function startRotation(): void {
  homeBanner.position = 0
  if (homeBanner.shown) void loadBanner()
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

/** One whose image isn't on the phone leaves the last one standing. In a moving truck none draws the driver's eyes. */
async function loadBanner(): Promise<void> {
  if (isTruckMoving(motion.gpsMotionThreshHold)) return
  const { images } = homeBanner
  const banner = current()
  const image = images.get(banner.fileName) ?? (await getFileContentAsBase64(`cache/${banner.fileName}`))
  if (!image) return
  images.set(banner.fileName, image)
  if (banner === current()) homeBanner.shown = banner
}
