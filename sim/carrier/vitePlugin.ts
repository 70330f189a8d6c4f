/*
 * Puts a simulated carrier into Vite's dev or preview server, so that the app in a browser reaches
 * it at the page's own address. A request with one of the carrier's paths is read into a row of
 * fields and goes to the carrier that its cookie names, opened on first use. Paths under
 * `/carrier/` look up a switch by which a test changes or reads that carrier. An undefined answer
 * breaks the connection.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { buffer } from 'node:stream/consumers'
import type { Connect, Plugin } from 'vite'
import { build, buildOf, type EditionFlags } from '../../src/core/build.ts'
import { type Fitted, learn } from '../truck/equip.ts'
import { ROAD_NAMES, type RoadName } from '../truck/roads.ts'
import { type Carrier, openCarrier } from './carrier.ts'
import { WITH_ENGINE_DEVICES } from './company.ts'
import { BANNERS } from './files.ts'
import type { Row } from './holdings.ts'
import type { LogRow } from './logRow.ts'
import type { Answer, Trouble } from './trouble.ts'

const CARRIER_PATHS = /^\/(getapiserver\.php|quor\/|ostra\/|app\/|carrier\/|tiles\/)/

/**
 * The carrier's server beside the app, for a browser. It lives as long as the dev server does, whatever becomes of the
 * page. Each value of the cookie `carrier` has a carrier of its own, so that tests can run side by side. The cookie `now`
 * tells the page's time, which may run ahead of the real one. `edition` is the app's.
 */
export function simulatedCarrier(edition: EditionFlags): Plugin {
  // The carrier runs in Vite's process, not in the page, so the edition has to be set here too.
  // The object is changed in place because other modules import the same one.
  Object.assign(build, buildOf(edition))
  const carriers = new Map<string, Carrier>()

  const serve = (middlewares: Connect.Server) =>
    middlewares.use((request, response, next) => {
      if (!CARRIER_PATHS.test(request.url ?? '')) return next()
      // A failure, such as a body that isn't valid JSON, goes to `next` as an error, and Vite
      // answers the request.
      answer(request).then((text) => send(response, text), next)
    })

  async function answer(request: IncomingMessage): Promise<Answer> {
    const name = cookie(request, 'carrier') ?? ''
    const now = Number(cookie(request, 'now') ?? Date.now())
    const url = new URL(request.url ?? '', `http://${request.headers.host}`)
    const body = await bodyOf(request)
    // Nothing is awaited between the lookup and the storing, so two first requests that arrive
    // together share one carrier.
    const carrier = carriers.get(name) ?? carrierOfTheDesk(now)
    carriers.set(name, carrier)
    if (!url.pathname.startsWith('/carrier/')) return carrier.answer(url.href, body, now)

    // The line above has stored the carrier in any case, so it is removed here. The next request
    // with this name opens a new one.
    if (url.pathname === '/carrier/reset') carriers.delete(name)
    return SWITCHES[url.pathname]?.(carrier, body, now) ?? { status: 404, text: 'Not Found' }
  }

  return {
    name: 'simulated carrier',
    // `void` matters: Vite later calls a function that this hook returns, and `use` returns the
    // middleware server, which is itself a function.
    configureServer: ({ middlewares }) => void serve(middlewares),
    configurePreviewServer: ({ middlewares }) => void serve(middlewares),
  }
}

function carrierOfTheDesk(now: number): Carrier {
  const carrier = openCarrier(now)
  Object.assign(carrier.holdings.settings, WITH_ENGINE_DEVICES, { JitsiServer: 'meet.springriver.example' })
  carrier.holdings.switches.BANNER = BANNERS
  carrier.sends(ROAD_NAMES[0], now)
  return carrier
}

/** What a browser test does to the carrier, and what it reads from it. */
const SWITCHES: Partial<Record<string, (carrier: Carrier, body: Row, now: number) => string>> = {
  '/carrier/holds': ({ holdings }) => JSON.stringify(holdings),
  '/carrier/lastSentLog': ({ holdings }) => JSON.stringify(holdings.received.sentLogs?.at(-1) ?? null),
  '/carrier/reset': () => 'A new carrier.',
  '/carrier/suffer'(carrier, body) {
    // A body without `kind`, such as an empty one, ends the trouble.
    carrier.suffer('kind' in body ? (body as Trouble) : undefined)
    return 'As you wish.'
  },
  '/carrier/sets'({ holdings }, body) {
    Object.assign(holdings.settings, body)
    return 'For all phones.'
  },
  '/carrier/equips'(carrier, fitted) {
    learn(carrier, fitted as Fitted)
    // Has the phone ask for its settings at once.
    carrier.holdings.orders.RESETGPS = 1
    return 'The phone learns of it within a minute.'
  },
  '/carrier/wantsFirmware'({ holdings }, { version }) {
    // A browser reaches no device's own Wi-Fi.
    Object.assign(holdings.switches, { UPDATE_FW2: version, UseBLEFWUpdate: 1 })
    return 'The phone fetches it within a minute.'
  },
  '/carrier/sends'(carrier, { road }, now) {
    carrier.sends(road as RoadName, now)
    return 'On their way.'
  },
  '/carrier/instructs'(carrier, { text }) {
    carrier.instructs(String(text))
    return 'Written.'
  },
  '/carrier/writes'(carrier, { text }) {
    carrier.writes(String(text))
    return 'Written. The phone fetches it within a minute.'
  },
  '/carrier/calls'(carrier, _, now) {
    carrier.calls(now)
    return 'It rings within 20 seconds.'
  },
  '/carrier/hangsUp'(carrier) {
    carrier.hangsUp()
    return 'Over. The phone notices within 20 seconds.'
  },
  '/carrier/commands'(carrier, { code, details }, now) {
    // `details` is a list, which takes a JSON body: a form's fields arrive as single strings or
    // bytes.
    carrier.commands(Number(code), details as string[], now)
    return 'Ordered. The phone does it within a minute.'
  },
  '/carrier/fetchesDiagnostics'(carrier) {
    carrier.fetchesDiagnostics()
    return 'Ordered. The phone sends them within three minutes.'
  },
  '/carrier/asksForChange'(carrier, { time, change }, now) {
    carrier.asksForChange(Number(time), change as Partial<LogRow>, now)
    return 'Asked. Within a minute the driver can answer on his log page.'
  },
  '/carrier/officeEdits'(carrier, { person, time, change }) {
    carrier.officeEdits(Number(person), Number(time), change as Partial<LogRow>)
    return 'Changed.'
  },
}

/**
 * The name must stand at the start or after `; `, so `now` isn't found within a longer name that
 * ends in it. From `carrier=a; now=5` it gets `5`. An empty value counts as no cookie.
 */
const cookie = ({ headers }: IncomingMessage, name: string) =>
  new RegExp(`(?:^|; )${name}=([^;]+)`).exec(headers.cookie ?? '')?.[1]

function send(response: ServerResponse, answer: Answer): void {
  if (answer === undefined) {
    response.destroy()
    return
  }
  // A plain string, even one that holds JSON, goes out with status 200 as `text/plain`: the
  // default also replaces an undefined type.
  const {
    status,
    text,
    type = 'text/plain',
  } = typeof answer === 'string' ? { status: 200, text: answer, type: undefined } : answer
  response.writeHead(status, { 'Content-Type': `${type}; charset=utf-8` }).end(text)
}

async function bodyOf(request: IncomingMessage): Promise<Row> {
  const bytes = await buffer(request)
  if (bytes.length === 0) return {}
  const type = request.headers['content-type'] ?? ''
  if (type.startsWith('application/json')) return JSON.parse(bytes.toString('utf8'))

  const fields: Row = {}
  // `Response` lends its form parser. It needs the request's own content type, which for a
  // multipart form holds the boundary between the fields.
  const form = await new Response(new Uint8Array(bytes), { headers: { 'Content-Type': type } }).formData()
  for (const [name, value] of form) {
    fields[name] = typeof value === 'string' ? value : new Uint8Array(await value.arrayBuffer())
    // There is one `fileName` for the whole form. With several files the last one's name stays.
    if (typeof value !== 'string') fields.fileName = value.name
  }
  return fields
}
