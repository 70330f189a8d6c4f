// What the driver has said of a day's truck and load, kept until the carrier has it. Each fact waits by itself, with what the carrier may
// have had before. A message is composed when it is sent, from the carrier's latest word and these words laid over it (`layOver`). So
// nothing that waits needs a repair when the office changes something.
//
// A list: phone and carrier have "BOL 1". Without a network, the driver adds check 555: { said: 'BOL 1, 555', before: ['BOL 1'] }. If the
// carrier still says "BOL 1", his "BOL 1, 555" stands. If the office has written "BOL 2" meanwhile, both get "BOL 2, 555".
//
// One value: the driver says truck 118, and the office truck 207. If his word is still unsent, 118 stands. If it was sent before (`isOld`),
// 207 is the later word.

import { agreeOn, readAgreedFrom } from '../config/agreed.ts'
import { db } from '../config/db.ts'
import { getPeopleID } from '../config/signIn.ts'
import { isAlike } from '../core/changes.ts'
import { addToString } from '../core/lists.ts'
import { record } from '../core/record.ts'
import { dayHere } from '../core/time/clock.ts'
import type { Statement } from '../platform/storage/database.ts'
import { FACT_NAMES, type Fact, NAMED, type Papers } from '../records/route/papers.ts'
import { summariesHeard } from '../server/request.ts'

type Word = {
  said: unknown
  before: unknown[]
  /**
   * The carrier may have heard it, the driver may have said something else on another phone since, or nobody had saved it when it was noted.
   * If the carrier says something else now, that counts as later.
   */
  isOld?: true
}
export type Words = { [F in Fact]?: Word }

const spoken = record(() => ({ driver: 0, isRead: false, days: {} as Record<number, Words> }))

/** The words of the signed-in driver. */
function his() {
  const driver = getPeopleID()
  if (spoken.driver !== driver) Object.assign(spoken, { driver, isRead: false, days: {} })
  return spoken
}

/** Reads what waits from earlier runs of the app. Await it before words are joined, stored or sent. False if the database can't be read. */
export async function readWords(): Promise<boolean> {
  const { driver, isRead } = his()
  if (isRead) return true
  const read = await readAgreedFrom<Words>('said', driver, 0, Number.MAX_SAFE_INTEGER)
  const { isRead: isReadBySomebody, days } = his()
  if (!read.ok || isReadBySomebody || driver !== spoken.driver) return spoken.isRead
  spoken.isRead = true
  for (const { day, copy } of read.value) days[day] = { ...copy, ...days[day] }
  return true
}

const keys = () => Object.keys(his().days).map(Number)
const keyOf = (day: number) => keys().find((key) => dayHere(key) === day) ?? day
const isAny = (words: Words) => Object.keys(words).length > 0

export const spokenDays = () => keys().filter((day) => isAny(his().days[day]))

export const wordsOn = (day: number): Words => his().days[keyOf(day)] ?? {}

export function keepWords(day: number, words: Words): void {
  // Also if there are none: then `storedWords` deletes what the database has of the day.
  his().days[keyOf(day)] = words
}

/**
 * Stores all words. Belongs into the transaction in which they begin to wait, or are sent. Empty until `readWords` has succeeded: these
 * words would take the place of what waits from earlier runs.
 */
export const storedWords = (): Statement[] =>
  Object.entries(his().isRead ? spoken.days : {}).flatMap(([day, words]) =>
    agreeOn('said', Number(day), isAny(words) ? words : undefined),
  )

/** The driver says this of the day. `instead`: what stood there until now. */
export function say(day: number, said: Partial<Papers>, instead: Partial<Papers>): void {
  const words = { ...wordsOn(day) }
  for (const fact of Object.keys(said) as Fact[]) {
    const last = words[fact]
    const before = last ? [...last.before, ...(last.isOld ? [last.said] : [])] : [instead[fact]]
    words[fact] = { said: said[fact], before }
  }
  keepWords(day, words)
}

export const saidIn = (words: Words) =>
  Object.fromEntries(Object.entries(words).map(([fact, { said }]) => [fact, said])) as Partial<Papers>

export const grownOld = (words: Words): Words =>
  Object.fromEntries(Object.entries(words).map(([fact, word]) => [fact, { ...word, isOld: true }]))

/** Puts the carrier's ids of trucks and trailers in place of the phone's. */
export function replaceIDsInWords(carriersID: (id: number) => number): void {
  const named = (value: unknown) => (Array.isArray(value) ? value.map(carriersID) : carriersID(Number(value)))
  for (const { truck, trailers } of Object.values(his().days))
    for (const word of [truck, trailers])
      if (word) Object.assign(word, { said: named(word.said), before: word.before.map(named) })
}

/** Call when the driver comes back from another phone: whatever the carrier says otherwise from now on counts as later. */
export async function letWordsGrowOld(driver: number): Promise<void> {
  const read = await readAgreedFrom<Words>('said', driver, 0, Number.MAX_SAFE_INTEGER)
  if (read.ok)
    await db.transact(read.value.flatMap(({ day, copy }) => agreeOn('said', day, grownOld(copy), driver)))
  Object.assign(spoken, { isRead: false, days: {} })
}

export type PapersOfDay = { day: number; sent: Partial<Papers> }

/** Call before each upload; if it returns false, don't send. The carrier may get the papers although its answer never reaches us. */
export async function noteSent(papers: PapersOfDay[]): Promise<boolean> {
  for (const { day, sent } of papers) {
    const words = wordsOn(day)
    const marked = (Object.keys(sent) as Fact[]).flatMap((fact) => {
      const word = words[fact]
      if (!word || word.isOld) return []
      // Of several trailers only the first one is sent, so that is what the carrier may have.
      const before = isAlike(sent[fact], word.said) ? word.before : [...word.before, sent[fact]]
      return [[fact, { ...word, before, isOld: true }]]
    })
    keepWords(day, { ...words, ...Object.fromEntries(marked) })
  }
  return (await db.transact(storedWords())).ok
}

/**
 * The carrier has these papers: they no longer wait, but for what the driver has said since. Day summaries that were asked for before may
 * lack them, and don't count any more.
 */
export function noteHeard({ day, sent }: PapersOfDay): void {
  const isHeard = ([fact, word]: [string, Word]) => word.isOld && isAlike(word.said, sent[fact as Fact])
  const words = Object.entries(wordsOn(day))
  if (words.some(isHeard)) summariesHeard.times++
  keepWords(day, Object.fromEntries(words.filter((entry) => !isHeard(entry))))
}

const thingOf = (fact: Fact) =>
  (Object.keys(NAMED) as (keyof typeof NAMED)[]).find((thing) =>
    (NAMED[thing] as readonly Fact[]).includes(fact),
  )

/**
 * Lays what the driver has said of a day (`mine`, `words`) over what the carrier says of it now (`theirs`). Also returns the words that
 * still stand.
 */
export function layOver(mine: Papers, theirs: Papers, words: Words): { papers: Papers; words: Words } {
  const stands = (fact: Fact) => {
    const word = words[fact]
    if (!word) return false
    return !word.isOld || [word.said, ...word.before].some((known) => isAlike(known, theirs[fact]))
  }
  const isMine = (fact: Fact) => {
    const thing = thingOf(fact)
    // If both name different trucks, the plate is that of the truck which stands.
    return stands(thing && !isAlike(mine[thing], theirs[thing]) ? thing : fact)
  }
  const own = FACT_NAMES.filter(isMine)
  const left = pick(words, own)
  const papers = { ...theirs, ...pick(mine, own) }
  const before = (words.document?.before ?? []) as string[]
  const added = before.length > 0 ? addedTo(before[0], mine.document) : []
  // Where the driver has only added to the documents, his additions go behind what the office has written there.
  if (added.length > 0 && ![mine.document, ...before].includes(theirs.document)) {
    papers.document = added.reduce(addToString, theirs.document)
    left.document = { said: papers.document, before: [theirs.document] }
  }
  return { papers, words: left }
}

/** The entries that `now` has and `before` hasn't. None if `now` lacks any of `before`. */
function addedTo(before: string, now: string): string[] {
  const [then, entries] = [before, now].map((list) => list.split(',').map((entry) => entry.trim()))
  const isWhole = then.every((entry) => entry === '' || entries.includes(entry))
  return isWhole ? entries.filter((entry) => !then.includes(entry)) : []
}

export const pick = <Thing extends object, Name extends keyof Thing>(thing: Thing, names: readonly Name[]) =>
  Object.fromEntries(names.filter((name) => name in thing).map((name) => [name, thing[name]])) as Pick<
    Thing,
    Name
  >
