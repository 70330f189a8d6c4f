/*
 * Simulates what the phone senses, records and opens: position, movement, camera, microphone,
 * browser and scanner, and a store for the position tracker. A test steers each part by setting a
 * field or calling an extra function, and the app's calls read those fields at the moment they are
 * made. Movements, positions and page loads go through signals, so they reach just those who
 * listen at that time. What the app did is left in lists such as `played` and `went` for the test
 * to look at.
 */
import { signal } from '../../src/core/signal.ts'
import type { Browser } from '../../src/platform/handset/waysOut.ts'
import { pending } from '../../src/platform/pending.ts'
import type { Media } from '../../src/platform/senses/media.ts'
import type { Axes, Motion } from '../../src/platform/senses/motion.ts'
import type { Fix, FixFailure, Position } from '../../src/platform/senses/position.ts'
import type { Scanner } from '../../src/platform/senses/scanner.ts'
import type { FilePath, Files } from '../../src/platform/storage/files.ts'
import type { TrackerStore } from '../../src/platform/tracker/tracker.ts'
import { done, refused } from '../../src/platform/tried.ts'

export type SimulatedPosition = Position & {
  /** The phone is at this position now. Before the first call it has none. */
  moveTo(fix: Fix): void
  /**
   * While this is set, `current` is refused with it and `moveTo` tells no watcher.
   */
  trouble?: FixFailure
}

export function simulatedPosition(): SimulatedPosition {
  const moved = signal<Fix>()
  let last: Fix | undefined
  const position: SimulatedPosition = {
    moveTo(fix) {
      // Kept during trouble as well: once that is cleared, `current` gives the place moved to
      // meanwhile, though no watcher was told.
      last = fix
      if (!position.trouble) moved.emit(fix)
    },
    async current() {
      if (position.trouble) return refused(position.trouble)
      // Stamped with the present time, however long ago the phone moved. Watchers get the fix with
      // the time that the test gave it.
      return last ? done({ ...last, at: Date.now() }) : refused('no fix')
    },
    watch(listener, failed) {
      // Trouble is told once, before the caller has its function to stop. The listener is added
      // all the same and hears the moves made after the trouble has ended.
      if (position.trouble) failed(position.trouble)
      return moved.on(listener)
    },
  }
  return position
}

export function trackerInMemory(): TrackerStore {
  const queue: { id: number; body: object }[] = []
  // Undefined until the first `save`; each further one replaces the whole.
  let remembered: Awaited<ReturnType<TrackerStore['load']>>
  let count = 0
  return {
    load: async () => remembered,
    async save(news) {
      remembered = news
    },
    async add(body) {
      // The count never goes down, so an id isn't given twice: after adding 1 and 2 and removing
      // 2, the next is 3.
      queue.push({ id: ++count, body })
      return count
    },
    ids: async () => queue.map(({ id }) => id),
    get: async (id) => queue.find((one) => one.id === id)?.body,
    async remove(id) {
      queue.splice(
        queue.findIndex((one) => one.id === id),
        1,
      )
    },
    count: async () => queue.length,
  }
}

export type SimulatedMotion = Motion & { shake(axes: Axes): void; rotate(axes: Axes): void }

/** Every watcher hears every movement, whatever its period. */
export function simulatedMotion(): SimulatedMotion {
  const [shaken, rotated] = [signal<Axes>(), signal<Axes>()]
  return {
    shake: shaken.emit,
    rotate: rotated.emit,
    watchAcceleration: (_periodMs, listener) => shaken.on(listener),
    watchRotation: (_periodMs, listener) => rotated.on(listener),
  }
}

export type SimulatedMedia = Media & {
  /** Whether the driver lets the app use camera and microphone, and takes the picture asked for. */
  driver: { allows: boolean; takesPictures: boolean }
  played: FilePath[]
}

export function simulatedMedia(files: Files): SimulatedMedia {
  const record = async (to: FilePath, size = 0) => {
    if (!media.driver.allows) return refused('not allowed')
    // Appended, so a second recording to the same file follows the first. With size 0 the text
    // stays the 8 letters of 'recorded'; with 50,000 it gets 49,992 spaces after it.
    await files.append(to, 'recorded'.padEnd(size))
    return done({ stop: () => files.append(to, ` until ${Date.now()}`) })
  }
  const play = async (file: FilePath) => {
    // Only a file that exists counts as played; for a missing one the callers below refuse.
    const found = (await files.stat(file)).ok
    if (found) media.played.push(file)
    return found
  }

  const media: SimulatedMedia = {
    driver: { allows: true, takesPictures: true },
    played: [],
    mayUseCamera: async () => media.driver.allows,
    askForCamera: async () => media.driver.allows,
    askForMicrophone: async () => media.driver.allows,
    async takePicture() {
      if (!media.driver.allows) return refused('not allowed')
      // Comes after the permission: a driver who forbids the camera gives 'not allowed', whatever
      // `takesPictures` says.
      if (!media.driver.takesPictures) return refused('cancelled')
      // Named by the clock, so a test that holds the time knows the path: at 1000 ms it is
      // `temporary/picture-1000.jpg`.
      const path: FilePath = `temporary/picture-${Date.now()}.jpg`
      await files.write(path, 'a picture')
      return done(path)
    },
    recordSound: (to) => record(to),
    film: (to) => record(to, 50_000),
    async playSound(file) {
      if (!(await play(file))) return refused('failed')
      // The sound is over as soon as it is there: `ended` has resolved already, so whoever waits
      // for it goes on without the clock being stepped.
      return done({
        start: () => undefined,
        stop: () => undefined,
        setVolume: () => undefined,
        positionMs: () => 0,
        ended: Promise.resolve(),
      })
    },
    playFilm: async (file) => ((await play(file)) ? done(undefined) : refused('failed')),
  }
  return media
}

export type SimulatedBrowser = Browser & {
  /** Every way out that the app took, as `https://…`, `tel:…`, `geo:…`, `store`, `install …`. */
  went: string[]
  /** The page open inside the app loads another address. */
  load(url: string): void
  /** Who has signed the app packages that lie on the phone. */
  signer: string
}

export function simulatedBrowser(): SimulatedBrowser {
  const loads = signal<string>()
  const browser: SimulatedBrowser = {
    went: [],
    load: loads.emit,
    // `push` returns the new length of the list, and `void` keeps that from the caller.
    openOutside: (url) => void browser.went.push(url),
    openInside(url, loaded) {
      browser.went.push(url)
      // `load` reaches all pages that are open inside at that time, so a page has to stop
      // listening when it closes.
      const stop = loads.on(loaded)
      const { promise: closed, settle } = pending<void>()
      return {
        closed,
        close() {
          stop()
          // The one place where `closed` settles: the test has no function by which the driver
          // would close the page.
          settle()
        },
      }
    },
    call: (number) => void browser.went.push(`tel:${number}`),
    // For lat 41.5, lon -93.6 and the name 'Yard' the entry is `geo:41.5,-93.6?q=Yard`.
    navigateTo: ({ lat, lon, name }) => void browser.went.push(`geo:${lat},${lon}?q=${name}`),
    signer: 'the makers',
    async openStorePage() {
      browser.went.push('store')
      return done('opened')
    },
    isOwnPackage: async () => browser.signer === 'the makers',
    // Noted and accepted whoever the signer is; `isOwnPackage` is a question that the app has to
    // ask by itself.
    async installPackage(file) {
      browser.went.push(`install ${file}`)
      return done(undefined)
    },
  }
  return browser
}

/** `code`: what the test holds before the camera. Without it the driver cancels the scan. */
export type SimulatedScanner = Scanner & { code?: string }

export function simulatedScanner(): SimulatedScanner {
  const scanner: SimulatedScanner = {
    // The code stays after a scan, so the next scan gives it again until the test changes it.
    async scan() {
      return scanner.code === undefined ? refused('cancelled') : done(scanner.code)
    },
  }
  return scanner
}
