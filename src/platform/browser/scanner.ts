/*
 * Looks for a code in the camera's picture while a dialog shows it. The first text found closes
 * the dialog and is returned; a refused camera, or a dialog closed earlier, gives 'cancelled'.
 */
import type { Scanner } from '../scanner.ts'
import { videoDialog } from './videoDialog.ts'

/** Missing from TypeScript's own lists. */
declare class BarcodeDetector {
  detect(picture: HTMLVideoElement): Promise<{ rawValue: string }[]>
}

const LOOK_EVERY = 200

export const hasScanner = 'BarcodeDetector' in window

export const browserScanner = (): Scanner => ({
  async scan() {
    const camera = await navigator.mediaDevices
      .getUserMedia({ video: { facingMode: 'environment' } })
      .catch(() => undefined)
    if (!camera) return 'cancelled'

    const video = document.createElement('video')
    video.srcObject = camera
    video.play()
    const { closed, close } = videoDialog(video)
    let code = ''
    const detector = new BarcodeDetector()
    const look = setInterval(async () => {
      // A failed look, perhaps before the first picture is there, counts as nothing found, and the
      // next one tries again.
      const [found] = await detector.detect(video).catch(() => [])
      if (!found) return
      // Looks can overlap, since the interval doesn't wait for them. The first text stays.
      code ||= found.rawValue
      close()
    }, LOOK_EVERY)

    await closed
    clearInterval(look)
    // Reached however the dialog was closed, so the camera doesn't stay on.
    for (const track of camera.getTracks()) track.stop()
    return code ? { code } : 'cancelled'
  },
})
