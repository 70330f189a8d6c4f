// A driver with his papers: he inspects vehicles, corrects past days and makes trailers, and remembers what he said.
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dayDelta, todayMidnight } from '../../src/core/time/clock.ts'
import { wait } from '../../src/core/time/timers.ts'
import { never } from '../restart/killable.ts'
import type { App } from '../restart/startApp.ts'
import { restart } from '../weeks/phoneInCab.ts'
import { note, timeText, type Week } from '../weeks/week.ts'

/** As an officer reads it. */
export type Inspected = { at: number; vehicle: string; defects: string[]; isStored: boolean }

export type Field = 'truck' | 'trailer' | 'document' | 'coDriver'
/** What he said last. Where the app ended before it answered, either may stand. */
export type Said = Partial<Record<Field, string[]>>

export type Desk = Week & { inspected: Inspected[]; said: Map<number, Said>; lastNumber: number }

/** Answers come late: what the carrier had to say by then may have changed when it arrives. */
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

/** What the app answers within a minute; nothing where it ends before. */
export async function answerOf<Answer>(desk: Desk, asked: Promise<Answer>): Promise<Answer | undefined> {
  const { app, time } = desk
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
  { assetType: 1, trip: 2, truck: [41, 42] },
  { assetType: 1, trip: 3, truck: [41, 42] },
  { assetType: 2, trip: 2, truck: [] },
  { assetType: 3, trip: 1, truck: [41, 42] },
  { assetType: 3, trip: 2, truck: [41, 42] },
] as const

export async function inspects(desk: Desk): Promise<void> {
  const { random, app, inspected, time } = desk
  // A phone that woke up on a new day begins it while he fills in the form.
  await time.passes(MINUTE)
  if (app.life.isDead()) return
  const { emptyForm, saveInspection, usCheckList, canadianCheckList, referenceLists } = await app.hands()
  const { assetType, trip, truck } = random.oneOf(KINDS)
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
  inspection.isStored = (await answerOf(desk, stored)) ?? false
  await time.passes(SECOND)
}

const PAST_DAYS = 3

export async function corrects(desk: Desk): Promise<void> {
  const { random, app, said, time } = desk
  const { openPastManifest, checkElogLock, removeLogSignOff } = await app.hands()
  const day = dayDelta(todayMidnight(), -1 - random.below(PAST_DAYS))
  const opens = async () => {
    if (await checkElogLock(day)) await removeLogSignOff(day)
    return true
  }
  if (!(await answerOf(desk, opens()))) return
  const field = random.oneOf(['truck', 'trailer', 'document', 'coDriver'] as const)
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
    document: async () => types('document', `BOL ${++desk.lastNumber}`),
  }
  const truck = page.shown('truck')
  const text = await enter[field]()
  const takesAnotherTruck = page.shown('truck') !== truck
  const before = { ...said.get(day) }
  note(desk, `${field} of ${timeText(day)} is ${text}`)
  const isSaved = await answerOf(
    desk,
    page.exit().then(() => true),
  )
  const changes: Said = { [field]: [text], ...(takesAnotherTruck && { trailer: [''] }) }
  const names = Object.keys(changes) as Field[]
  const either = names.map((name) => [name, [...changes[name]!, ...(before[name] ?? ['?'])]])
  said.set(day, { ...before, ...(isSaved ? changes : Object.fromEntries(either)) })
  await time.passes(SECOND)
}

/** As the log page and the officer's view do. */
export async function looksUp({ app, time }: Desk): Promise<void> {
  const { getELDSummary } = await app.hands()
  void getELDSummary()
  await time.passes(SECOND)
}

export async function dies(desk: Desk): Promise<void> {
  const { random, app, time } = desk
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
