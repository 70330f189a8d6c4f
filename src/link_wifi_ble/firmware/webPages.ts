// What the device's own web server is sent, and what it answers.
import { stringToBytes } from '../../core/bytes/bytes.ts'
import type { Image, Slot } from './image.ts'

const BOUNDARY = `${'-'.repeat(27)}5561297529346`
const DELIMITER = `--${BOUNDARY}\r\n`
const END = ['\r\n', `--${BOUNDARY}--\r\n`]

const bodyOf = (fileName: string, key: string) => [
  DELIMITER,
  'Content-Disposition: form-data; name="key"\r\n',
  '\r\n',
  `${key}\r\n`,
  DELIMITER,
  `Content-Disposition: form-data; name="fw"; filename="${fileName}"\r\n`,
  'Content-Type: application/octet-stream\r\n',
  '\r\n',
]

/** The request for an upload, cut into the pieces in which it is written: the device takes no more at once. */
export function uploadRequest(image: Image, key: string, blockBytes: number): Uint8Array[] {
  const body = bodyOf(image.name, key)
  const length = [...body, ...END].join('').length + image.bytes.length
  const head = [
    'POST /upload.php HTTP/1.1\r\n',
    `Content-Type: multipart/form-data; boundary=${BOUNDARY}\r\n`,
    `Content-Length: ${length}\r\n`,
    '\r\n',
  ]
  const blocks = Array.from({ length: Math.ceil(image.bytes.length / blockBytes) }, (_, number) =>
    image.bytes.subarray(number * blockBytes, (number + 1) * blockBytes),
  )
  return [...[...head, ...body].map(stringToBytes), ...blocks, ...END.map(stringToBytes)]
}

/** The version is empty where the page tells none. */
export function readRootPage(page: string): { slot: Slot; version: string } {
  const [, version = ''] = /Version:.([^<]{0,11})/s.exec(page) ?? []
  return { slot: page.includes('(User2)') ? 2 : 1, version: version.trim() }
}

/** `answer` is all that the device has answered so far. Undefined while it hasn't said how the update went. */
export function verdictOf(answer: string): 'done' | 'refused' | undefined {
  if (answer.includes('Flash Successful')) return 'done'
  return answer.includes('Error flashing!') ? 'refused' : undefined
}
