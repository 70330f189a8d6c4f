/*
 * Turns a text into a barcode, draws it into a video of a single frame and returns the browser
 * flags that play this video as the camera. Each call writes its film into a new temporary folder,
 * so tests that run side by side don't share one.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'

const WIDTH = 640
const HEIGHT = 480
/**
 * Video brightness runs from 16 for black to 235 for white.
 */
const PAPER = 235
const INK = 16

/** For `test.use({ launchOptions })`: a browser whose camera sees this barcode, and nothing else. */
export async function cameraThatSees(text: string): Promise<{ args: string[] }> {
  const wasmBinary = readFileSync(
    createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm'),
  )
  // Must come before `writeBarcode`, which would otherwise look for the binary itself. The copy
  // gives a buffer that holds exactly the file.
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(wasmBinary).buffer } })
  const { symbol } = await writeBarcode(text, { format: 'Code128' })
  const film = join(mkdtempSync(join(tmpdir(), 'barcode-')), 'film.y4m')
  writeFileSync(film, filmOf(symbol))
  return {
    args: [
      '--use-fake-ui-for-media-stream',
      '--use-fake-device-for-media-stream',
      `--use-file-for-fake-video-capture=${film}`,
    ],
  }
}

/** A film of one picture: its brightness, then its two colours at half the size. */
function filmOf({ data, width, height }: { data: Uint8ClampedArray; width: number; height: number }): Buffer {
  // The 20 spare columns keep a blank margin beside the bars. A symbol 100 wide gets scale 5 and
  // starts at pixel 70; one wider than 620 would get scale 0 and no bars.
  const scale = Math.floor(WIDTH / (width + 20))
  const left = Math.floor((WIDTH - width * scale) / 2)
  const brightness = Buffer.alloc(WIDTH * HEIGHT, PAPER)
  for (let y = HEIGHT / 4; y < (HEIGHT * 3) / 4; y++) {
    for (let x = 0; x < width * scale; x++) {
      // Bars are alike from top to bottom, so the symbol's middle row serves for each line of the
      // picture.
      const isInk = data[Math.floor(height / 2) * width + Math.floor(x / scale)] === 0
      if (isInk) brightness[y * WIDTH + left + x] = INK
    }
  }
  // Two planes of 320 by 240, where 128 means no colour.
  const colours = Buffer.alloc((WIDTH * HEIGHT) / 2, 128)
  const head = `YUV4MPEG2 W${WIDTH} H${HEIGHT} F10:1 Ip A1:1 C420mpeg2\nFRAME\n`
  return Buffer.concat([Buffer.from(head), brightness, colours])
}
