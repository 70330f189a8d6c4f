import type { Http, HttpFailure, HttpRefusal } from '../../src/platform/links/http.ts'
import type { Network } from '../../src/platform/links/network.ts'
import type { FilePath, Files } from '../../src/platform/storage/files.ts'
import { type FarEnd, toBytes } from './line.ts'
import type { SimulatedWifi } from './wifi.ts'

/** A text is an answer with status 200. Undefined: the line is dead. A promise that stays open runs into the time-out. */
export type ServerAnswer = string | { status: number; text: string } | undefined

/** `body`: the fields of the request. An uploaded file comes as the fields `file` and `fileName`. */
export type Server = (url: string, body?: unknown) => ServerAnswer | Promise<ServerAnswer>

export type SimulatedHttp = Http & { server: Server }

export function simulatedHttp(network: Network, files: Files, wifi: SimulatedWifi): SimulatedHttp {
  const http: SimulatedHttp = {
    server: () => undefined,
    // The body goes through JSON, as on a real line: else the server would hold the app's own objects.
    postJson: (url, body, _headers, timeoutMs) => ask(url, JSON.parse(JSON.stringify(body)), timeoutMs),
    get: (url, timeoutMs) => ask(url, undefined, timeoutMs),
    // The simulated carrier has no clock of its own. A test in which the phone's clock is wrong sets the true time here.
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
    const device = deviceAt(url, wifi)
    if (!device && !leadsToInternet(network, wifi)) return refusal('no answer')
    const answer = await withinTime(device ? device() : http.server(url, body), timeoutMs)
    if (answer === 'time-out') return refusal('time-out')
    if (answer.value === undefined) return refusal('no answer')
    const { status, text } =
      typeof answer.value === 'string' ? { status: 200, text: answer.value } : answer.value
    if (status >= 200 && status < 300) return { ok: true, value: text } as const
    return refusal('status', text, status)
  }
}

/** Whether the phone reaches the internet. On an engine device's Wi-Fi it needs a cellular link beside that. */
export const leadsToInternet = (network: Network, wifi: SimulatedWifi) =>
  network.kind() !== 'none' && !(network.kind() === 'wifi' && wifi.joinedNetwork()?.hosts)

/** If the address names an engine device on the joined Wi-Fi: a request to the device's web server. */
function deviceAt(url: string, wifi: SimulatedWifi): (() => Promise<ServerAnswer>) | undefined {
  const [, host, port = '80', path = '/'] = /^http:\/\/([\d.]+)(?::(\d+))?(\/.*)?$/.exec(url) ?? []
  const farEnd = wifi.joinedNetwork()?.hosts?.[`${host}:${port}`]
  return farEnd && (() => getPage(farEnd, host, path))
}

/** Asks the device for a page, in the words of a phone's browser. */
function getPage(farEnd: FarEnd, host: string, path: string): Promise<ServerAnswer> {
  return new Promise((resolve) => {
    let reply = ''
    let isOpen = true
    const hear = farEnd({
      say(content) {
        reply += new TextDecoder().decode(toBytes(content))
      },
      hangUp() {
        isOpen = false
        const [, status, text] = /^HTTP\/1\.[01] (\d+).*?\r\n\r\n(.*)$/s.exec(reply) ?? []
        resolve(status ? { status: Number(status), text } : undefined)
      },
      isOpen: () => isOpen,
    })
    hear(toBytes(`GET ${path} HTTP/1.1\r\nHost: ${host}\r\nConnection: close\r\n\r\n`))
  })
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
