const RED = '#FF0000'

/**
 * A photo on a canvas, on which the driver draws red lines with his finger. They keep their place on it when the phone
 * is turned.
 */
export function photoSheet(canvas: HTMLCanvasElement) {
  const sheet = canvas.getContext('2d')!

  /** Where the finger is on the canvas, which may be shown larger or smaller than it is. */
  function placeOf({ clientX, clientY }: PointerEvent): [x: number, y: number] {
    const { left, top, width, height } = canvas.getBoundingClientRect()
    return [((clientX - left) / width) * canvas.width, ((clientY - top) / height) * canvas.height]
  }

  function lineTo(place: [x: number, y: number]): void {
    sheet.lineTo(...place)
    sheet.stroke()
    sheet.beginPath()
    sheet.moveTo(...place)
  }

  return {
    /** Rejects if the file is no picture. */
    async show(photo: Blob): Promise<'landscape' | 'portrait'> {
      const image = await createImageBitmap(photo)
      const { width, height } = image
      const share = Math.max(screen.width, screen.height) / Math.max(width, height)
      canvas.width = Math.round(width * share)
      canvas.height = Math.round(height * share)
      sheet.drawImage(image, 0, 0, canvas.width, canvas.height)
      image.close()
      return width > height ? 'landscape' : 'portrait'
    },
    begin(touch: PointerEvent) {
      canvas.setPointerCapture(touch.pointerId)
      // The line is two points wide on the screen, at any size of the photo.
      sheet.lineWidth = (2 * canvas.width) / canvas.getBoundingClientRect().width
      sheet.lineCap = 'round'
      sheet.strokeStyle = RED
      sheet.beginPath()
      sheet.moveTo(...placeOf(touch))
      lineTo(placeOf(touch))
    },
    go(touch: PointerEvent) {
      if (!canvas.hasPointerCapture(touch.pointerId)) return
      for (const step of touch.getCoalescedEvents?.() ?? [touch]) lineTo(placeOf(step))
    },
    picture: () => canvas.toDataURL('image/png'),
  }
}
