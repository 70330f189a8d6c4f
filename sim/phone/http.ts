import type { Http, HttpFailure, HttpRefusal } from '../../src/platform/links/http.ts'
import type { Network } from '../../src/platform/links/network.ts'
import type { FilePath, Files } from '../../src/platform/storage/files.ts'

/** A text comes with code 200; nothing means that the line is dead. A promise that stays open runs into the time-out. */
export type ServerAnswer = string | { status: number; text: string } | undefined

/** The body of a form or of an upload is its fields; an upload's file comes as the fields `file` and `fileName`. */
export type Server = (url: string, body?: unknown) => ServerAnswer | Promise<ServerAnswer>

export type SimulatedHttp = Http & { server: Server }

export function simulatedHttp(network: Network, files: Files): SimulatedHttp {
  const http: SimulatedHttp = {
    server: () => undefined,
    // Through JSON, as on a real line: the server must not hold the app's own objects.
    postJson: (url, body, _headers, timeoutMs) => ask(url, JSON.parse(JSON.stringify(body)), timeoutMs),
    get: (url, timeoutMs) => ask(url, undefined, timeoutMs),
    // The simulated carrier has no clock but the phone's: a test that knows the true time tells it here.
    timeAt: async () => undefined,
    postForm: (url, fields, timeoutMs) => ask(url, fields, timeoutMs),
    async upload(url, { file, fileName, fields }, timeoutMs) {
      const content = await files.readBytes(file)
      if (!content.ok) return refusal('no file', content.why)
      return ask(url, { ...Object.fromEntries(fields), file: content.value, fileName }, timeoutMs)
    },
    async download(url, to: FilePath, timeoutMs, progress) {
      const reply = await ask(url, undefined, timeoutMs)
      if (!reply.ok) return reply
      progress?.(1)
      const written = await files.write(to, reply.value)
      return written.ok ? reply : refusal('no file', written.why)
    },
  }
  return http

  async function ask(url: string, body: unknown, timeoutMs: number) {
    if (network.kind() === 'none') return refusal('no answer')
    const answer = await withinTime(http.server(url, body), timeoutMs)
    if (answer === 'time-out') return refusal('time-out')
    if (answer.value === undefined) return refusal('no answer')
    const { status, text } =
      typeof answer.value === 'string' ? { status: 200, text: answer.value } : answer.value
    if (status >= 200 && status < 300) return { ok: true, value: text } as const
    return refusal('status', text, status)
  }
}

function refusal<Why extends HttpFailure | 'no file'>(why: Why, detail = '', status = 0): HttpRefusal<Why> {
  return { ok: false, why, status, detail }
}

async function withinTime(answer: ServerAnswer | Promise<ServerAnswer>, timeoutMs: number) {
  let clock: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<'time-out'>((resolve) => {
    if (timeoutMs < Number.POSITIVE_INFINITY) clock = setTimeout(resolve, timeoutMs, 'time-out')
  })
  try {
    return await Promise.race([late, Promise.resolve(answer).then((value) => ({ value }))])
  } finally {
    clearTimeout(clock)
  }
}
