/*
 * Reads a barcode through the back camera. `scan` shows the camera's picture in a dialog while a
 * timer lets the detector look at it again and again. Finding a code closes the dialog, as the
 * driver's button does, so the closing is the one place where the scan ends, and the code tells
 * the two cases apart.
 */
import type { Scanner } from '../../senses/scanner.ts'
import { done, refused } from '../../tried.ts'
import { attempt, BACK_CAMERA, openStream, release } from './media.ts'
import { videoDialog } from './videoDialog.ts'

type Detector = { detect(picture: HTMLVideoElement): Promise<{ rawValue: string }[]> }

const LOOK_EVERY = 200

export const browserScanner = (): Scanner => ({
  async scan() {
    const tried = await attempt(openDetector)
    if (!tried.ok) return tried
    // Comes after the detector, so that a detector that fails to load leaves no camera running.
    const camera = await attempt(() => openStream({ video: BACK_CAMERA }))
    if (!camera.ok) return camera

    const video = document.createElement('video')
    video.srcObject = camera.value
    void video.play()
    const { closed, close } = videoDialog(video)
    let code = ''
    const look = setInterval(async () => {
      // A look that fails, for instance before the first picture has arrived, counts as nothing
      // found, and the next one tries again.
      const [found] = await tried.value.detect(video).catch(() => [])
      if (!found) return
      // A slow look can overlap with the next, so several may find something. The first code that
      // isn't empty stays.
      code ||= found.rawValue
      close()
    }, LOOK_EVERY)

    await closed
    clearInterval(look)
    release(camera.value)
    return code ? done(code) : refused('cancelled')
  },
})

/** The browser's own barcode reader or, if it has none, the app's. */
async function openDetector(): Promise<Detector> {
  const { BarcodeDetector: Own } = window as unknown as { BarcodeDetector?: new () => Detector }
  if (Own) return new Own()
  const [{ BarcodeDetector, prepareZXingModule }, { default: file }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ])
  // By default the library fetches this file from the internet.
  prepareZXingModule({ overrides: { locateFile: () => file } })
  return new BarcodeDetector()
}
