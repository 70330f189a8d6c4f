import { deflateRawSync, inflateRawSync } from 'node:zlib'
import type { Row } from './holdings.ts'

const isRecord = (value: unknown): value is Row => typeof value === 'object' && value !== null

/** The fields of a request, which may come compressed. Its reply then must go back compressed, too. */
export function unpack(body: unknown): { fields: Row; compressed: boolean } {
  if (!isRecord(body)) return { fields: {}, compressed: false }
  if (body.COMPRESSED !== 1) return { fields: body, compressed: false }
  const json = inflateRawSync(Buffer.from(String(body.ZIP), 'base64')).toString('utf8')
  return { fields: JSON.parse(json), compressed: true }
}

export function pack(reply: Row | Row[], compressed: boolean): string {
  const json = JSON.stringify(reply)
  return compressed ? deflateRawSync(Buffer.from(json, 'utf8')).toString('base64') : json
}
