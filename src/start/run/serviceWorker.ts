/**
 * The events of the worker, as far as they are needed here. TypeScript's own types for workers can't be used beside
 * those for pages.
 */
type Event = { waitUntil(work: Promise<unknown>): void }
/** `addRoutes` is missing in older browsers. */
type InstallEvent = Event & { addRoutes?(route: { condition: object; source: 'network' }): Promise<void> }
type FetchEvent = { request: Request; respondWith(answer: Promise<Response>): void }
declare const self: {
  location: Location
  /** The app's files, filled in by the build. A file whose name stays the same when it changes has a revision. */
  __WB_MANIFEST: { url: string; revision: string | null }[]
  oninstall: (event: InstallEvent) => void
  onfetch: (event: FetchEvent) => void
}

const PAGE = 'index.html'
const FILES = self.__WB_MANIFEST
/** The page names all other files, so its revision changes with each version. */
const VERSION = `app ${FILES.find(({ url }) => url === PAGE)?.revision}`
/** The store with the page that the next start gets. */
const NEXT_START = 'next start'

/** Some servers send a `Vary` header that means nothing for a file. */
const BY_ADDRESS = { ignoreVary: true }

/** A page that is open goes on with the files of its version. They stay until so many newer versions have come. */
const KEPT_VERSIONS = 4

// Each version has a store of its own. It must be complete before the next start gets it. A new worker never takes the
// place of the running one, which serves the new version just as well: a start during such a change can hang.
self.oninstall = (event) => {
  event.waitUntil(keepVersion().then(startWithIt).then(dropOldVersions))
  // While the truck drives, the app posts every few seconds. Without this route each post would wake the worker for
  // nothing.
  const posts = { condition: { requestMethod: 'POST' }, source: 'network' } as const
  event.addRoutes?.(posts).catch(() => undefined)
}

// A carrier may have pages and films of its own beside the app. The browser fetches these itself.
self.onfetch = (event) => {
  const name = nameOf(event.request)
  if (name === '' || name === PAGE) event.respondWith(page(event.request))
  else if (name !== undefined && isOwnFile(name)) event.respondWith(file(event.request))
}

/** The name of a requested file, relative to the app's address; undefined for anything outside of it. */
function nameOf({ method, url }: Request): string | undefined {
  const home = new URL('.', self.location.href).href
  return method === 'GET' && url.startsWith(home) ? url.slice(home.length).split(/[?#]/, 1)[0] : undefined
}

/** Whether the file belongs to the app, or to an older version that may still be open. */
const isOwnFile = (name: string) => name.startsWith('assets/') || FILES.some(({ url }) => url === name)

async function keepVersion(): Promise<void> {
  const version = await caches.open(VERSION)
  await Promise.all(
    FILES.map(async ({ url, revision }) => {
      const known = revision === null ? await caches.match(url, BY_ADDRESS) : undefined
      const answer = known && (await isFile(url, known)) ? known : await fetch(url, { cache: 'reload' })
      // The present version stays, and the next start of the app tries again.
      if (!answer.ok || !(await isFile(url, answer))) throw new Error(`The host lacks ${url}`)
      await version.put(url, answer)
    }),
  )
}

/**
 * Whether the host has sent the file that was asked for. While a new version is being uploaded, the host may still have
 * the old page. Some hosts answer with their first page for each file that they lack.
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
