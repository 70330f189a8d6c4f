import type { FarEnd } from '../../../phone/line.ts'
import { bytesOf, piecesOf, textOf } from '../serial/protocol.ts'

/** Answers come in pieces of this length, cut anywhere. */
const PIECE = 13

/** `body` has a character for each byte. */
export type WebRequest = { method: string; path: string; headers: Record<string, string>; body: string }
/** The pages by method and path, as in `GET /reset.php`. */
export type Pages = Partial<Record<string, (request: WebRequest) => string>>

/** The web server of a small device. It takes one request a connection, and answers once that has come whole. */
export const webServer =
  (pages: Pages): FarEnd =>
  ({ say, hangUp }) => {
    let heard = ''
    return (bytes) => {
      heard += textOf(bytes)
      const request = requestOf(heard)
      if (!request) return
      heard = ''
      const page = pages[`${request.method} ${request.path}`]
      const content = page?.(request) ?? 'Not found'
      const head = [`HTTP/1.1 ${page ? '200 OK' : '404 Not Found'}`, `Content-Length: ${content.length}`]
      const answer = [...head, 'Content-Type: text/html', 'Connection: close', '', content].join('\r\n')
      for (const piece of piecesOf(answer, PIECE)) say(bytesOf(piece))
      hangUp()
    }
  }

/** The request; undefined until it has come whole. */
function requestOf(text: string): WebRequest | undefined {
  const end = text.indexOf('\r\n\r\n')
  if (end < 0) return undefined
  const [first, ...lines] = text.slice(0, end).split('\r\n')
  const headers = Object.fromEntries(
    lines.map((line) => [
      line.slice(0, line.indexOf(':')).toLowerCase(),
      line.slice(line.indexOf(':') + 1).trim(),
    ]),
  )
  const length = Number(headers['content-length'] ?? 0)
  const body = text.slice(end + 4)
  const [method, path] = first.split(' ')
  return body.length < length ? undefined : { method, path, headers, body: body.slice(0, length) }
}

/** The contents of a form with files, by the names of its fields. */
export function partsOf({ headers, body }: WebRequest): Partial<Record<string, string>> {
  const [, boundary] = /^multipart\/form-data; boundary=(.+)$/.exec(headers['content-type'] ?? '') ?? []
  if (!boundary || !body.endsWith(`\r\n--${boundary}--\r\n`)) return {}
  const parts = `\r\n${body}`.split(`\r\n--${boundary}`).slice(1, -1)
  return Object.fromEntries(
    parts.map((part) => {
      const end = part.indexOf('\r\n\r\n')
      const [, name = ''] = /; name="(\w+)"/.exec(part.slice(0, end)) ?? []
      return [name, part.slice(end + 4)]
    }),
  )
}
