import type { Scanner } from '../../senses/scanner.ts'
import { done, refused } from '../../tried.ts'
import { attempt, BACK_CAMERA, listenTo, release } from './media.ts'
import { videoDialog } from './videoDialog.ts'

/** Missing from TypeScript's own lists. */
declare class BarcodeDetector {
  detect(picture: HTMLVideoElement): Promise<{ rawValue: string }[]>
}

const LOOK_EVERY = 200

export const hasScanner = 'BarcodeDetector' in window

export const browserScanner = (): Scanner => ({
  async scan() {
    const camera = await attempt(() => listenTo({ video: BACK_CAMERA }))
    if (!camera.ok) return camera

    const video = document.createElement('video')
    video.srcObject = camera.value
    void video.play()
    const { closed, close } = videoDialog(video)
    let code = ''
    const detector = new BarcodeDetector()
    const look = setInterval(async () => {
      const [found] = await detector.detect(video).catch(() => [])
      if (!found) return
      code ||= found.rawValue
      close()
    }, LOOK_EVERY)

    await closed
    clearInterval(look)
    release(camera.value)
    return code ? done(code) : refused('cancelled')
  },
})
