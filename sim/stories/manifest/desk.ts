// A driver inspects vehicles, corrects past days and makes trailers, while his office corrects those days, too. The desk remembers what
// each of them has said, for the judge.
import { MINUTE, SECOND } from '../../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { wait } from '../../../src/core/time/timers.ts'
import type { Entries } from '../../../src/manifest/fields/editEvents.ts'
import { declare } from '../../carrier/holdings.ts'
import { never } from '../../restart/killable.ts'
import type { App } from '../../restart/startApp.ts'
import { restart, signIn, switchOn } from '../../weeks/phoneInCab.ts'
import { note, timeText, type Week } from '../../weeks/week.ts'
import { toldAtCarrier } from './atCarrier.ts'

/** What an officer must read of an inspection. `isStored`: the app has told the driver that it is stored. */
export type Inspected = { at: number; vehicle: string; defects: string[]; isStored: boolean }

export type Field = 'truck' | 'trailer' | 'document' | 'coDriver'
/**
 * What may stand of each fact: usually the last word only. There are several words if the app ended before it answered, or if the driver
 * and his office spoke without having heard each other.
 */
export type Said = Partial<Record<Field, string[]>>

export type Desk = Week & {
  inspected: Inspected[]
  said: Map<number, Said>
  /** The office's last words, while the driver has answered none of them. */
  office: Map<number, Partial<Record<Field, string>>>
  /** What a phone may still show while it hasn't heard the office. */
  overtaken: Map<number, Said>
  /** By day, the vehicle that the driver took by inspecting it before a trip. It is his on later days, too. */
  taken: Record<'truck' | 'trailer', Map<number, string>>
  lastNumber: number
}

export const newDesk = () => ({
  inspected: [],
  said: new Map(),
  office: new Map(),
  overtaken: new Map(),
  taken: { truck: new Map(), trailer: new Map() },
  lastNumber: 0,
})

/** Some answers take up to 40 seconds. What the carrier says in them may have changed when they arrive. */
export function hearsLate({ random }: Week, { phone, life }: App): void {
  const { server } = phone.http
  phone.http.server = async (url, body) => {
    const answer = await server(url, body)
    if (random.chance(30)) await wait(random.below(40 * SECOND))
    return life.isDead() ? never() : answer
  }
}

export async function startsAgain(desk: Desk): Promise<void> {
  await restart(desk)
  hearsLate(desk, desk.app)
}

export function hasFullPhone(desk: Desk): void {
  const writes = 1 + desk.random.below(12)
  note(desk, `has a full phone for ${writes} writes`)
  desk.app.life.refusesWrites(writes)
}

/** Lets a full phone store what it has only in memory. If it ended before, nobody could bring that back. */
async function makesRoom({ app, time }: Desk): Promise<void> {
  app.life.refusesWrites(0)
  await time.passes(15 * SECOND)
}

/** What the app answers within a minute. Undefined if it ends before. */
export async function answerOf<Answer>(desk: Desk, asked: Promise<Answer>): Promise<Answer | undefined> {
  const { app, time } = desk
  // What is asked may wait for these functions to be loaded, and stepped time doesn't.
  await app.hands()
  let answer: Answer | undefined
  let isAnswered = false
  void asked.then((given) => {
    isAnswered = !app.life.isDead()
    if (isAnswered) answer = given
  })
  await time.settled()
  for (let left = 120; left > 0 && !isAnswered && !app.life.isDead(); left--) await time.passes(SECOND / 2)
  return answer
}

const trailerName = ({ random }: Desk) => `Van ${random.below(6)}`

const KINDS = [
  { assetType: 1, trip: 2, truck: [41, 42], isBeforeTrip: true },
  { assetType: 1, trip: 3, truck: [41, 42], isBeforeTrip: false },
  { assetType: 2, trip: 2, truck: [], isBeforeTrip: true },
  { assetType: 3, trip: 1, truck: [41, 42], isBeforeTrip: true },
  { assetType: 3, trip: 2, truck: [41, 42], isBeforeTrip: false },
] as const

export async function inspects(desk: Desk): Promise<void> {
  const { random, app, inspected, time } = desk
  // The driver fills in the form. A phone that woke up on a new day begins that day meanwhile.
  await time.passes(MINUTE)
  if (app.life.isDead()) return
  const { emptyForm, saveInspection, usCheckList, canadianCheckList, referenceLists } = await app.hands()
  const { assetType, trip, truck, isBeforeTrip } = random.oneOf(KINDS)
  const trailerAssetName = assetType === 1 ? '' : trailerName(desk)
  const inspectionID = truck.length > 0 ? random.oneOf(truck) : undefined
  const checkList = assetType === 3 ? canadianCheckList() : usCheckList()
  const found = checkList.filter(
    (item) => item.assetType === assetType && !('hideItem' in item && item.hideItem) && random.chance(5),
  )
  for (const item of found) item.ok = false
  const nameOf = (id?: number) => referenceLists.assetList.find(({ ID }) => ID === id)?.AN
  const at = Date.now()
  const chosen = { assetType, trip, trailerAssetName, inspectionID, checkList, postInspection: 0 } as const
  const inspection: Inspected = {
    at,
    vehicle: [nameOf(inspectionID), trailerAssetName].filter(Boolean).join('/'),
    defects: found.map(({ name }) => name),
    isStored: false,
  }
  inspected.push(inspection)
  note(desk, `inspects ${inspection.vehicle}: ${inspection.defects.join('; ') || 'in order'}`)
  const stored = saveInspection({ ...emptyForm({ inspTime: at }), ...chosen })
  if (isBeforeTrip && inspectionID) desk.taken.truck.set(todayMidnight(), nameOf(inspectionID)!)
  if (isBeforeTrip && assetType === 2) desk.taken.trailer.set(todayMidnight(), trailerAssetName)
  inspection.isStored = (await answerOf(desk, stored)) ?? false
  await time.passes(SECOND)
}

const PAST_DAYS = 3
const FIELDS = ['truck', 'trailer', 'document', 'coDriver'] as const

const pastDay = ({ random }: Desk) => dayDelta(todayMidnight(), -1 - random.below(PAST_DAYS))

const newDocument = (desk: Desk) => `BOL ${++desk.lastNumber}`

/**
 * Notes what the driver has said of a day. `entries` is what the phone showed before: if it lacked a word of the office's, either of the
 * two may stand. Unless `isSaved`, what was said before may stand, too.
 */
function says(
  desk: Desk,
  day: number,
  words: Partial<Record<Field, string>>,
  entries: Entries,
  isSaved = false,
) {
  const [before, office] = [desk.said.get(day), { ...desk.office.get(day) }]
  const now = (Object.entries(words) as [Field, string][]).map(([field, word]) => {
    const [known, unheard] = [String(entries[field] ?? ''), office[field]]
    const crosses = unheard !== undefined && unheard !== known ? [unheard] : []
    if (crosses.length === 0 && isSaved) delete office[field]
    return [field, [word, ...crosses, ...(isSaved ? [] : (before?.[field] ?? ['?']))]]
  })
  desk.office.set(day, office)
  desk.said.set(day, { ...before, ...Object.fromEntries(now) })
}

/** The driver certifies a day that lacks a shipping document, and the app asks for it. */
export async function completes(desk: Desk): Promise<void> {
  const day = pastDay(desk)
  if (!(await opens(desk, day))) return
  const { completeVehicle, entriesOf } = await desk.app.hands()
  const [entries, document] = [entriesOf(day), newDocument(desk)]
  note(desk, `completes ${timeText(day)} with ${document}`)
  const saved = completeVehicle(day, { document }).then(() => true)
  says(desk, day, { document }, entries, await answerOf(desk, saved))
  await desk.time.passes(SECOND)
}

/** The office changes one fact of a past day at the carrier. */
export function officeCorrects(desk: Desk): void {
  const { random, carrier, driver, said, office, overtaken } = desk
  const [day, field] = [pastDay(desk), random.oneOf(FIELDS)]
  const { assets, drivers } = carrier.holdings
  const document = newDocument(desk)
  // The driver never chooses these.
  const kind = field === 'truck' ? 1 : 2
  const others = assets.filter(({ ID, AT }) => ID >= 1000 && AT === kind)
  const asset = others[desk.lastNumber % others.length]
  const colleagues = drivers.filter(({ id }) => id > 51000)
  const colleague = colleagues[desk.lastNumber % colleagues.length]
  const [word, record] = {
    truck: [asset.AN, { TRACTORID: asset.ID, TRACTORLICENSE: asset.LP }] as const,
    trailer: [asset.AN, { TRAILERID: asset.ID, LTETRAILERNUMBER: '' }] as const,
    document: [document, { ROUTETRACKINGID: document }] as const,
    coDriver: [colleague.name, { CODRIVERID: colleague.id }] as const,
  }[field]
  const known = toldAtCarrier(desk, day)[field] ?? ''
  note(desk, `the office makes ${field} of ${timeText(day)} ${word} in place of ${known}`)
  declare(carrier.holdings, driver.id, day, record)

  const taken = field === 'truck' || field === 'trailer' ? takenOn(desk.taken[field], day) : []
  const [before, earlier] = [said.get(day)?.[field] ?? taken, overtaken.get(day)]
  overtaken.set(day, { ...earlier, [field]: [...(earlier?.[field] ?? []), ...before, known] })
  // A word that the carrier has by now was heard. For '' that proves nothing: it may have had none before the driver said so.
  const unheard = before.filter((other) => other === '' || ![word, known].includes(other))
  said.set(day, { ...said.get(day), [field]: [word, ...unheard] })
  office.set(day, { ...office.get(day), [field]: word })
}

/** The vehicle that the driver had by his inspections on this day. The carrier may not have heard of it yet. */
const takenOn = (vehicles: Map<number, string>, day: number): string[] => {
  const since = Math.max(...[...vehicles.keys()].filter((taken) => taken <= day))
  return [vehicles.get(since) ?? []].flat()
}

async function opens(desk: Desk, day: number): Promise<boolean> {
  const { checkElogLock, removeLogSignOff } = await desk.app.hands()
  const isOpen = async () => {
    if (await checkElogLock(day)) await removeLogSignOff(day)
    // A full phone can't store that the driver takes his signature back.
    return !(await checkElogLock(day))
  }
  return (await answerOf(desk, isOpen())) ?? false
}

export async function corrects(desk: Desk): Promise<void> {
  const { random, app, time } = desk
  const { openPastManifest, entriesOf } = await app.hands()
  const day = pastDay(desk)
  if (!(await opens(desk, day))) return
  const field = random.oneOf(FIELDS)
  const entries = entriesOf(day)
  const page = openPastManifest(day)
  const picks = async (choice: string, pick: () => Promise<void>) => {
    const picked = pick()
    app.phone.dialogs.answer(choice)
    await picked
    return choice
  }
  const types = (name: 'trailers' | 'document', text: string) => {
    page.fieldOf(name)['onUpdate:modelValue'](text)
    return text
  }
  const enter = {
    truck: () => picks(random.oneOf(['Truck 118', 'Truck 124', 'Truck 207']), page.selectTruck),
    coDriver: () => picks(random.oneOf(['Marcus Webb', 'Renee Castellano']), page.selectCoDriver),
    trailer: async () => types('trailers', trailerName(desk)),
    document: async () => types('document', newDocument(desk)),
  }
  const truck = page.shown('truck')
  const text = await enter[field]()
  const takesAnotherTruck = page.shown('truck') !== truck
  note(desk, `${field} of ${timeText(day)} is ${text}`)
  const { toasts } = app.phone.dialogs
  toasts.length = 0
  const isSaved = await answerOf(
    desk,
    page.exit().then(() => true),
  )
  if (toasts.some(({ message }) => message.includes('could not store'))) {
    note(desk, 'is refused')
    // The page stays open until he gives up. What he doesn't discard stands there again when he opens it the next time.
    const left = page.leave()
    app.phone.dialogs.answer('Discard')
    await answerOf(desk, left)
    return
  }
  says(desk, day, { [field]: text, ...(takesAnotherTruck && { trailer: '' }) }, entries, isSaved)
  await time.passes(SECOND)
}

/** Asks for the day summaries until they come: then the phone has heard the office. The first answers may come too late. */
export async function hearsOffice(desk: Desk): Promise<void> {
  const { getELDSummary } = await desk.app.hands()
  for (let tries = 0; tries < 10; tries++) if (await answerOf(desk, getELDSummary())) return
  throw new Error('The office is never heard')
}

/** The driver switches his phone off and goes on with the other one. Each keeps what it has until he takes it again. */
export async function takesOtherPhone(desk: Desk): Promise<void> {
  const { app, carrier, handsets, inspected, said, overtaken, time } = desk
  await makesRoom(desk)
  note(desk, 'takes his other phone')
  app.life.ends()
  carrier.suffer()
  handsets.reverse()
  desk.app = await switchOn(desk)
  await signIn(desk)
  hearsLate(desk, desk.app)
  // The phone that he leaves may not have sent its inspections, so the next one needn't know them.
  inspected.length = 0
  for (const [day, words] of said) {
    const known = toldAtCarrier(desk, day)
    const fields = Object.keys(words) as Field[]
    overtaken.set(day, Object.fromEntries(fields.map((field) => [field, [...(words[field] ?? [])]])))
    // What he has said may still wait on the phone that he leaves. Until then, the carrier's word may stand.
    for (const field of fields) words[field] = [...new Set([...words[field]!, known[field] ?? ''])]
  }
  await time.passes(MINUTE)
}

/** Asks for the day summaries, as the log page and the officer's view do. */
export async function looksUp({ app, time }: Desk): Promise<void> {
  const { getELDSummary } = await app.hands()
  void getELDSummary()
  await time.passes(SECOND)
}

export async function dies(desk: Desk): Promise<void> {
  const { random, app, time } = desk
  await makesRoom(desk)
  if (random.chance(50)) {
    const transactions = 1 + random.below(20)
    note(desk, `will be killed after ${transactions} transactions`)
    app.life.endsAfter(transactions, random.oneOf(['stored', 'lost']))
    return
  }
  note(desk, 'is killed')
  app.life.ends()
  time.sleeps(random.below(10 * MINUTE))
}
