import SignaturePad, { type PointGroup } from 'signature_pad'

/** Points of the canvas for each point of the screen, at most. No server shows a signature finer than that. */
const FINEST = 2

/**
 * A canvas on which the driver signs with his finger. The picture is black on a transparent ground. It stays whole when
 * the phone is turned.
 */
export function drawingPad(canvas: HTMLCanvasElement, changed: (isBlank: boolean) => void) {
  const pad = new SignaturePad(canvas, { penColor: '#000000', minWidth: 1, maxWidth: 3.5 })
  /** The strokes, and the size that the canvas had when they were drawn. */
  let drawn = { strokes: [] as PointGroup[], width: 1, height: 1 }

  function keep(): void {
    drawn = { strokes: pad.toData(), width: canvas.offsetWidth, height: canvas.offsetHeight }
    changed(pad.isEmpty())
  }

  function fit(): void {
    const { offsetWidth, offsetHeight } = canvas
    if (offsetWidth === 0 || offsetHeight === 0) return
    const fineness = Math.min(window.devicePixelRatio, FINEST)
    canvas.width = offsetWidth * fineness
    canvas.height = offsetHeight * fineness
    canvas.getContext('2d')!.scale(fineness, fineness)
    const scale = Math.min(offsetWidth / drawn.width, offsetHeight / drawn.height)
    pad.fromData(drawn.strokes.map((stroke) => scaled(stroke, scale)))
  }

  pad.addEventListener('endStroke', keep)
  const resized = new ResizeObserver(fit)
  resized.observe(canvas)

  return {
    clearCanvas() {
      pad.clear()
      keep()
    },
    picture: () => pad.toDataURL('image/png'),
    end() {
      resized.disconnect()
      pad.off()
    },
  }
}

const scaled = (stroke: PointGroup, scale: number): PointGroup => ({
  ...stroke,
  points: stroke.points.map((point) => ({ ...point, x: point.x * scale, y: point.y * scale })),
})
