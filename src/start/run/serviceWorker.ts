/** What happens to the worker, as far as it matters here: TypeScript's own list can't stand beside that of a page. */
type Event = { waitUntil(work: Promise<unknown>): void }
/** A browser may be too old for routes. */
type InstallEvent = Event & { addRoutes?(route: { condition: object; source: 'network' }): Promise<void> }
type FetchEvent = { request: Request; respondWith(answer: Promise<Response>): void }
declare const self: {
  location: Location
  /** Filled in by the build. A file that changes under the same name has a revision. */
  __WB_MANIFEST: { url: string; revision: string | null }[]
  oninstall: (event: InstallEvent) => void
  onfetch: (event: FetchEvent) => void
}

const PAGE = 'index.html'
const FILES = self.__WB_MANIFEST
/** The page names all other files, so it changes with each of them. */
const VERSION = `app ${FILES.find(({ url }) => url === PAGE)?.revision}`
/** Holds the page that the next start gets. */
const NEXT_START = 'next start'

/** Some servers tell answers apart by headers that say nothing about a file. */
const BY_ADDRESS = { ignoreVary: true }

/** A page that runs goes on with the files that it began with: they stay while so many newer versions come. */
const KEPT_VERSIONS = 4

// Each version lies in a store of its own. It is whole before the next start of the app gets it.
// A new worker never pushes the running one aside, which serves the new version just as well:
// a start that falls into such a change of workers can hang.
self.oninstall = (event) => {
  event.waitUntil(keepVersion().then(startWithIt).then(dropOldVersions))
  // In a drive the app posts every few seconds: that would keep this worker awake, for nothing.
  const posts = { condition: { requestMethod: 'POST' }, source: 'network' } as const
  event.addRoutes?.(posts).catch(() => undefined)
}

// A carrier's own pages and films may lie beside the app: what isn't the app's, the browser fetches as ever.
self.onfetch = (event) => {
  const name = nameOf(event.request)
  if (name === '' || name === PAGE) event.respondWith(page(event.request))
  else if (name !== undefined && isOwnFile(name)) event.respondWith(file(event.request))
}

/** Of what is asked for, from the app's own address on. */
function nameOf({ method, url }: Request): string | undefined {
  const home = new URL('.', self.location.href).href
  return method === 'GET' && url.startsWith(home) ? url.slice(home.length).split(/[?#]/, 1)[0] : undefined
}

/** Also of an older version, which may still run. */
const isOwnFile = (name: string) => name.startsWith('assets/') || FILES.some(({ url }) => url === name)

async function keepVersion(): Promise<void> {
  const version = await caches.open(VERSION)
  await Promise.all(
    FILES.map(async ({ url, revision }) => {
      const known = revision === null ? await caches.match(url, BY_ADDRESS) : undefined
      const answer = known && (await isFile(url, known)) ? known : await fetch(url, { cache: 'reload' })
      // The version that runs goes on, and the next start of the app fetches this one again.
      if (!answer.ok || !(await isFile(url, answer))) throw new Error(`The host lacks ${url}`)
      await version.put(url, answer)
    }),
  )
}

/**
 * While a version is being uploaded, its host may answer with the last version's page, and some answer with a page for each
 * file that they lack.
 */
async function isFile(url: string, answer: Response): Promise<boolean> {
  const isPage = answer.headers.get('Content-Type')?.startsWith('text/html') === true
  if (url !== PAGE) return !isPage || url.endsWith('.html')
  const links = (await answer.clone().text()).matchAll(/(?:src|href)="([^"]+)"/g)
  const named = [...links]
    .map(([, link]) => nameOf(new Request(link)))
    .filter((name) => name?.startsWith('assets/'))
  return named.length > 0 && named.every((name) => FILES.some(({ url }) => url === name))
}

async function startWithIt(): Promise<void> {
  const kept = await caches.match(PAGE, { cacheName: VERSION })
  await (await caches.open(NEXT_START)).put(PAGE, kept!)
}

async function dropOldVersions(): Promise<void> {
  const others = (await caches.keys()).filter((name) => name.startsWith('app ') && name !== VERSION)
  await Promise.all(others.slice(0, -KEPT_VERSIONS).map((name) => caches.delete(name)))
}

const page = async (request: Request) =>
  (await caches.match(PAGE, { cacheName: NEXT_START })) ?? fetch(request)

const file = async (request: Request) => (await caches.match(request, BY_ADDRESS)) ?? fetch(request)

export {}
