// A driver and his office both say which truck, trailer, co-driver and document he has. Neither hears the other at once.

import { GET_JOBS } from '../../src/core/commands.ts'
import { SECOND } from '../../src/core/text/units.ts'
import { todayMidnight } from '../../src/core/time/clock.ts'
import type { Asset } from '../carrier/company.ts'
import { unpack } from '../carrier/envelope.ts'
import { declare, declaredFor } from '../carrier/holdings.ts'
import { PLACES } from '../carrier/places.ts'
import { addStop } from '../carrier/route/held.ts'
import { timeText } from '../weeks/week.ts'
import { note, type Trucker, type Yard } from './yard.ts'

export type Field = 'truck' | 'trailer' | 'coDriver' | 'document'

/** Something that driver or office said. `known`: all that the speaker knew had been said before. */
type Word = { at: number; known: Set<unknown> }

export type Words = {
  said: Record<Field, Map<unknown, Word>>
  /** What phone and carrier had when they were last looked at. */
  seen: Record<'phone' | 'carrier', Partial<Record<Field, unknown>>>
  stops: { JobName: string; day: number }[]
  /** When the carrier last sent the phone its route. */
  toldAt: number
  faults: string[]
}

const IN_ROUTE = {
  truck: 'routeTractorID',
  trailer: 'routeTrailerID',
  coDriver: 'routeCoDriverID',
  document: 'routeTrackingID',
} as const

const AT_CARRIER = {
  truck: 'TRACTORID',
  trailer: 'TRAILERID',
  coDriver: 'CODRIVERID',
  document: 'ROUTETRACKINGID',
} as const

const FIELDS = Object.keys(IN_ROUTE) as Field[]

const onPhone = ({ app }: Trucker, field: Field) => app.routeData[IN_ROUTE[field]]

function atCarrier({ carrier }: Yard, { driver }: Trucker, field: Field): unknown {
  const told = declaredFor(carrier.holdings, driver.id, todayMidnight())[AT_CARRIER[field]] ?? driver[field]
  return field === 'document' ? told : Number(told)
}

const heldBy = (yard: Yard, trucker: Trucker) => ({
  phone: (field: Field) => onPhone(trucker, field),
  carrier: (field: Field) => atCarrier(yard, trucker, field),
})

/** Watches phone and carrier every second from now on. */
export function listen(yard: Yard, trucker: Trucker): Words {
  const first = (field: Field) => [
    field,
    new Map([[atCarrier(yard, trucker, field), { at: 0, known: new Set() }]]),
  ]
  const said = Object.fromEntries(FIELDS.map(first)) as Words['said']
  const words: Words = { said, seen: { phone: {}, carrier: {} }, stops: [], toldAt: 0, faults: [] }
  const { answer } = yard.carrier
  yard.carrier.answer = async (url, body, ...more) => {
    const answered = await answer(url, body, ...more)
    if (answered && unpack(body).fields.FUNC === GET_JOBS) words.toldAt = Date.now()
    return answered
  }
  setInterval(() => look(yard, trucker, words), SECOND)
  return words
}

/** How long a message may take on a slow line. */
const ON_ITS_WAY = 10 * SECOND

/**
 * Notes a fault if phone or carrier goes back to an old word. The driver had "BOL 1", his office read that and wrote "BOL 2": nobody may
 * have "BOL 1" again.
 */
function look(yard: Yard, trucker: Trucker, words: Words): void {
  const held = heldBy(yard, trucker)
  for (const holder of ['phone', 'carrier'] as const) {
    // An app that has just started shows nothing yet.
    if (holder === 'phone' && !trucker.app.appState.memorySnapShotLoaded) continue
    for (const field of FIELDS) {
      const [before, now] = [words.seen[holder][field], held[holder](field)]
      words.seen[holder][field] = now
      const word = words.said[field].get(before)
      if (!word?.known.has(now)) continue
      // No phone can know what the office says while the driver's save is on its way there.
      if (holder === 'carrier' && word.at >= words.toldAt && Date.now() - words.toldAt < ON_ITS_WAY) {
        words.said[field].delete(before)
        note(yard, trucker, `crosses his office's word on ${field} ${before}`)
      } else
        words.faults.push(`${timeText(Date.now())} the ${holder} has ${field} ${now} again, after ${before}`)
    }
  }
}

function say(yard: Yard, trucker: Trucker, words: Words, field: Field, known: unknown, word: unknown): void {
  look(yard, trucker, words)
  const said = words.said[field]
  // The same word may be said again, as "none" is. From now on it is no old word.
  for (const earlier of said.values()) earlier.known.delete(word)
  const before = new Set([known, ...(said.get(known)?.known ?? [])])
  before.delete(word)
  said.set(word, { at: Date.now(), known: before })
}

type Say = (yard: Yard, trucker: Trucker, words: Words) => void | Promise<void>

/** Adds so many trucks, trailers and drivers to the carrier's lists that nobody needs to name one twice. */
export function grow({ carrier }: Pick<Yard, 'carrier'>): void {
  const { assets, drivers } = carrier.holdings
  for (const pattern of drivers.slice())
    for (let id = pattern.id + 1000; id < pattern.id + 1010; id++)
      drivers.push({ ...pattern, id, name: `Driver ${id}`, email: '' })
  for (const pattern of assets.slice())
    for (let count = 0; count < 15; count++) {
      const ID = 1000 + assets.length
      assets.push({
        ...pattern,
        ID,
        AN: `Asset ${ID}`,
        VIN: `1XKYDP9X1KJ25${ID}`,
        OVIN: '',
        LP: `P ${ID}`,
        FI: '',
      })
    }
}

const KINDS = { truck: 1, trailer: 2 }

function newWord(
  { carrier, random }: Yard,
  { said }: Words,
  field: Field,
  present: unknown,
): string | number {
  if (field === 'document') return `BOL ${random.below(1_000_000)}`
  if (field === 'coDriver')
    return present && random.chance(50)
      ? 0
      : carrier.holdings.drivers.find(({ id }) => id > 51000 && !said.coDriver.has(id))!.id
  const isNew = ({ ID, AT }: Asset) => ID >= 1000 && AT === KINDS[field] && !said[field].has(ID)
  return carrier.holdings.assets.find(isNew)!.ID
}

export const driverSays =
  (field: Field): Say =>
  async (yard, trucker, words) => {
    const { app, hands } = trucker
    const known = onPhone(trucker, field)
    const word = newWord(yard, words, field, known)
    note(yard, trucker, `says ${field} ${word}, not ${known}`)
    await hands.pushPage('routedetails')
    const page = hands.openManifest()
    say(yard, trucker, words, field, known, word)
    if (field === 'document') page.fieldOf('routeTrackingID')['onUpdate:modelValue'](String(word))
    if (field === 'trailer') {
      const name = yard.carrier.holdings.assets.find(({ ID }) => ID === word)!.AN
      page.fieldOf('trailerName')['onUpdate:modelValue'](name)
      page.changeTrailername()
    }
    if (field === 'truck') {
      app.phone.dialogs.answer(yard.carrier.holdings.assets.find(({ ID }) => ID === word)!.AN)
      say(yard, trucker, words, 'trailer', onPhone(trucker, 'trailer'), 0)
      await page.selectTruck()
    }
    if (field === 'coDriver') {
      const name = yard.carrier.holdings.drivers.find(({ id }) => id === word)?.name
      app.phone.dialogs.answer(name ?? 'NO CO-DRIVER')
      await page.selectCoDriver()
    }
    void page.exit()
    await yard.time.passes(2 * SECOND)
    page.close()
    if (onPhone(trucker, field) !== word) note(yard, trucker, `reads ${field} ${onPhone(trucker, field)}`)
  }

export const officeSays =
  (field: Field): Say =>
  (yard, trucker, words) => {
    const { holdings } = yard.carrier
    const known = atCarrier(yard, trucker, field)
    const word = newWord(yard, words, field, known)
    note(yard, trucker, `'s office says ${field} ${word}, not ${known}`)
    say(yard, trucker, words, field, known, word)
    const asset = holdings.assets.find(({ ID }) => ID === word)
    const ofTruck = { TRACTORLICENSE: asset?.LP, DEV: asset?.VIN, TRUCKNUMBER: '' }
    declare(holdings, trucker.driver.id, todayMidnight(), {
      [AT_CARRIER[field]]: word,
      ...(field === 'truck' && { ...ofTruck, STARTODOMETER: null, ENDODOMETER: null }),
    })
    delete holdings.knownRoutes[trucker.driver.id]
  }

export const officeAddsStop: Say = (yard, { driver }, words) => {
  const now = Date.now()
  const JobName = `Dock ${yard.random.below(100_000)}`
  const call = { fields: {}, now, zone: driver.zone, origin: '', carrier: yard.carrier.holdings, driver }
  addStop(call, { ...PLACES.grocer, JobName }, now, '0')
  words.stops.push({ JobName, day: todayMidnight() })
}

/** The driver adds a stop. The carrier's route lacks it for a while, and the carrier may refuse it. */
export const driverAddsStop: Say = async ({ random, time }, { app }) => {
  const place = random.oneOf(app.referenceLists.activejobs)
  void app.changeStops(todayMidnight(), { added: [{ place, stopTime: `${10 + random.below(10)}:00` }] })
  await time.passes(SECOND)
}

/** In the end, phone and carrier must have the same, and it must not be an old word. */
export function faultsOf(yard: Yard, trucker: Trucker, { said, stops, faults }: Words): string[] {
  const held = new Set(trucker.app.jobList.joblistAll.map(({ JobName }) => JobName))
  return [
    ...faults,
    ...FIELDS.flatMap((field) => {
      const [mine, theirs] = [onPhone(trucker, field), atCarrier(yard, trucker, field)]
      const isReplaced = [...said[field].values()].some(({ known }) => known.has(mine))
      return mine === theirs && !isReplaced
        ? []
        : [`${field}: ${mine} on the phone, ${theirs} at the carrier`]
    }),
    ...(isPlateOf(yard, trucker) ? [] : [`plate ${trucker.app.routeData.truckLicense} on another truck`]),
    ...stops
      .filter(({ JobName, day }) => day === todayMidnight() && !held.has(JobName))
      .map(({ JobName }) => `the phone lacks the stop ${JobName}`),
  ]
}

function isPlateOf({ carrier }: Yard, { app }: Trucker): boolean {
  const { routeTractorID, truckLicense } = app.routeData
  return carrier.holdings.assets.some(({ ID, LP }) => ID === routeTractorID && LP === truckLicense)
}
