// Samples of the engine's speed are sent as one block. Its header has a time and a position; each sample is told as its difference from
// them.
import { md5 } from 'hash-wasm'
import { buildSettings } from '../../core/buildSettings.ts'
import { SECOND } from '../../core/text/units.ts'
import type { EcuRow } from '../../records/rows/engine/ecu.ts'
import { lineOf } from './lines.ts'

export type Sample = Omit<EcuRow, 'bearing'>

/** `system`: the server's number for the edition of the app. */
export type Sender = { dst: number; timeZone: number; company: number; system: number }

/** A block has samples of one driver and one truck: those of the oldest sample. The others wait for the next block. */
export const firstBlock = (samples: Sample[]) =>
  samples.filter(
    ({ peopleid, assetid }) => peopleid === samples[0].peopleid && assetid === samples[0].assetid,
  )

export async function blockFields(block: Sample[], { dst, timeZone, company, system }: Sender) {
  const [{ peopleid, assetid, ecutime: start }] = block
  const lat = block.find((sample) => sample.lat)?.lat ?? null
  const lon = block.find((sample) => sample.lon)?.lon ?? null
  const check = await checkValue(company + peopleid + (assetid ?? 0) + start)

  function sampleLine(sample: Sample): string {
    const seconds = Math.trunc((sample.ecutime - start) / SECOND)
    return lineOf([seconds, offset(lat, sample.lat), offset(lon, sample.lon), sample.kph, sample.rpm], ',')
  }
  return {
    K: lineOf([dst, timeZone, company, peopleid, assetid, start, lat, lon, check, system], ','),
    R: block.map(sampleLine).join('|'),
  }
}

/**
 * In millionths of a degree. A sample without a position gets 0, so that it counts as being at the header's position, and not on the
 * equator.
 */
const offset = (reference: string | null, degrees: string | null) =>
  Math.round((Number(reference) - Number.parseFloat(String(degrees))) * 1e6) || 0

/** The server takes only blocks with the right value. A `BigInt`, as the sum has more than the 32 bits on which `&` works. */
async function checkValue(sum: number): Promise<number> {
  const { mask, shift, firstDigit } = buildSettings.sampleCheck
  const digest = await md5(String((BigInt(Math.trunc(sum)) & BigInt(mask)) >> BigInt(shift)))
  return Number.parseInt(digest.slice(firstDigit, firstDigit + 4), 16)
}
