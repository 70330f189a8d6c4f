/*
 * Sends web requests with fetch and hands back results in place of exceptions. Texts, forms,
 * uploads and downloads go through one function, which sets the time limit and sorts failures into
 * a bad status, a time-out and no answer. An upload first fetches its file from storage, and a
 * download streams the reply into storage while counting it, so these two can also end with 'no
 * file'.
 */
import type { Http, HttpRefusal, TransferFailure } from '../../links/http.ts'
import { LONGEST_TIMER } from '../../longestTimer.ts'
import { fileAt, store } from '../storage/fileTree.ts'

export const browserHttp = (): Http => ({
  postJson: (url, body, headers, timeoutMs) =>
    ask(url, { method: 'POST', body: JSON.stringify(body), headers }, timeoutMs),
  get: (url, timeoutMs) => ask(url, {}, timeoutMs),
  // Reads the server's clock from the Date header, whatever the status of the reply. A missing or
  // unreadable header parses to NaN, which becomes undefined, as does a failed request.
  timeAt: (url, timeoutMs) =>
    fetch(url, { method: 'HEAD', cache: 'no-store', signal: AbortSignal.timeout(timeoutMs) }).then(
      ({ headers }) => Date.parse(headers.get('date') ?? '') || undefined,
      () => undefined,
    ),
  postForm: (url, fields, timeoutMs) =>
    ask(url, { method: 'POST', body: new URLSearchParams(fields) }, timeoutMs),

  async upload(url, { file, fileName, mimeType, fields, header }, timeoutMs) {
    // A failure becomes its text here, so a string in `content` means that there is no file to
    // send.
    const content = await fileAt(file).catch(String)
    if (typeof content === 'string') return refusal('no file', content)
    const body = new FormData()
    for (const [name, value] of fields) body.append(name, value)
    body.append('file', new Blob([content], { type: mimeType }), fileName)
    return ask(url, { method: 'POST', body, headers: [header] }, timeoutMs)
  },

  async download(url, to, timeoutMs, progress = () => undefined) {
    let unwritten = ''
    const reply = await ask(url, {}, timeoutMs, async (response) => {
      await store(to, counted(response, progress)).catch((fault) => {
        // A lost network throws a TypeError, a time-out one of that name. Anything else comes from the phone's storage.
        if (fault instanceof DOMException && fault.name !== 'TimeoutError') unwritten = String(fault)
        // Thrown on so that `ask` stops and builds its refusal, which the line after the call
        // replaces if storage was to blame.
        throw fault
      })
      return ''
    })
    return unwritten ? refusal('no file', unwritten) : reply
  },
})

const refusal = <Why extends TransferFailure>(why: Why, detail: string, status = 0): HttpRefusal<Why> => ({
  ok: false,
  why,
  status,
  detail,
})

async function ask(
  url: string,
  request: RequestInit,
  timeoutMs: number,
  read = (response: Response) => response.text(),
) {
  const signal = AbortSignal.timeout(Math.min(timeoutMs, LONGEST_TIMER))
  try {
    const response = await fetch(url, { ...request, signal, cache: 'no-store' })
    if (!response.ok) return refusal('status', await response.text(), response.status)
    // Awaited inside the try, so that a connection that breaks or times out in the middle of the
    // body is also caught.
    return { ok: true, value: await read(response) } as const
  } catch (fault) {
    return refusal(signal.aborted ? 'time-out' : 'no answer', String(fault))
  }
}

function counted(response: Response, progress: (share: number) => void): ReadableStream {
  // A missing header gives 0, and then no progress is told.
  const size = Number(response.headers.get('content-length'))
  let received = 0
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(chunk, controller) {
      received += chunk.length
      // The header may count compressed bytes while the chunks arrive unpacked: with 1000
      // announced and 1500 received, the share stays at 1.
      if (size > 0) progress(Math.min(received / size, 1))
      controller.enqueue(chunk)
    },
  })
  return response.body!.pipeThrough(counter)
}
