import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { signal } from '../../core/signal.ts'
import { dayHere, todayMidnight } from '../../core/time/clock.ts'
import { fromJson } from '../../core/values.ts'
import { phone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { lte } from '../../records/carrier/lte.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { FACT_NAMES, FACTS, OF_DAY } from '../../records/route/papers.ts'
import { type RouteData, routeData } from '../../records/route/routeData.ts'
import type { JobsRow } from '../../records/rows/route/jobs.ts'
import type { RoutedetailsRow } from '../../records/rows/route/routedetails.ts'
import { db } from '../db.ts'
import { rulesOfProfile } from '../facts/ruleChoices.ts'
import { joinOdometers } from '../lookups/routeOdometers.ts'
import { takeTruck } from '../lookups/routeVehicle.ts'
import { getPeopleID } from '../signIn.ts'
import { fieldsOf, SNAPSHOT_PARTS } from './snapshotParts.ts'
import { hasFiles, snapshotFile } from './storeJobState.ts'

/** Lists, route and profile of the last run have been restored. */
export const snapshotRestored = signal()

const reader = record(() => ({ restoredFor: 0 }))

const newer = { takeUp: async (_isFirst: boolean): Promise<void> => undefined }

/** `takeUp` runs after each restore, before anybody reads what came back. It adds what is newer than the snapshot. */
export function followsSnapshot(takeUp: typeof newer.takeUp): void {
  newer.takeUp = takeUp
}

/** Restores what the driver's last run knew. A second call in a run restores the day summaries only: all else has changed since. */
export async function loadMemorySnapShot(): Promise<void> {
  const peopleID = getPeopleID()
  const isFirst = reader.restoredFor !== peopleID
  if (peopleID > 0) {
    const [texts, takeUpRoute] = await Promise.all([
      appState.safeMode ? [] : readSnapshot(peopleID),
      isFirst ? waitingRoute() : undefined,
    ])
    if (texts === 'not readable') return
    restore(texts, isFirst)
    takeUpRoute?.()
    await newer.takeUp(isFirst)
    if (isFirst && texts.length > 0) beginRun()
    reader.restoredFor = peopleID
  } else if (!appState.safeMode) return
  // In safe mode no snapshot is restored, so it counts as loaded even before a driver has signed in.
  appState.memorySnapShotLoaded = true
}

const readSnapshot = async (peopleID: number) => ((await hasFiles()) ? readFile(peopleID) : readRow())

/** The JSON of each part, in the order of `SNAPSHOT_PARTS`; "undefined" for a part that had no value. Empty if there is no snapshot. */
type Texts = (string | null | undefined)[]

async function readFile(peopleID: number): Promise<Texts> {
  const file = snapshotFile(peopleID)
  const read = await phone.files.readText(file)
  if (read.ok) return read.value.split('\n')
  deviceLog(`${file}: ${read.why}`)
  if (read.why === 'unreadable') await phone.files.remove(file)
  return []
}

async function readRow(): Promise<Texts | 'not readable'> {
  const read = await db.tryRead<JobsRow>('SELECT * FROM jobs')
  if (!read.ok) {
    deviceLog(`Data Error load jobs: ${read.detail}`)
    return 'not readable'
  }
  const [row] = read.value
  return row ? SNAPSHOT_PARTS.map(({ column }) => column && (row[column] as string | null)) : []
}

function restore(texts: Texts, isFirst: boolean): void {
  SNAPSHOT_PARTS.forEach(({ name, bringBack }, place) => {
    const text = texts[place]
    if (!text || text === 'undefined' || !(isFirst || name === 'eldSummaryObj')) return
    try {
      bringBack(JSON.parse(text) as never)
    } catch (fault) {
      deviceLog(`${name} not JSON ${fault}`)
    }
  })
}

/** Replaces what has changed since the snapshot of the last run was stored. */
function beginRun(): void {
  // A change of the rules is in the settings at once, but in the snapshot's profile up to a minute later.
  Object.assign(lte, rulesOfProfile(), { quickSetupInProcess: 0 })
  if (tabletPair.assetID) takeTruck(tabletPair.assetID)
  snapshotRestored.emit()
}

/**
 * Reads the driver's last change of vehicle that still waits for the carrier. It may be newer than the snapshot. Returns a function that
 * puts it into the route, or undefined if none waits.
 */
async function waitingRoute(): Promise<(() => void) | undefined> {
  // `fld1` is a past day that the driver has completed. Today's route has none.
  const [row] = await db.read<Pick<RoutedetailsRow, 'routedata'>>(
    'SELECT routedata FROM routedetails WHERE fld1 IS NULL ORDER BY rowid DESC LIMIT 1',
  )
  const waiting = fromJson(row?.routedata ?? '') as Partial<RouteData> | undefined
  return waiting && (() => takeUp(waiting))
}

const namesOf = (isOfDay: boolean) =>
  FACT_NAMES.filter((fact) => OF_DAY.includes(fact) === isOfDay).map((fact) => FACTS[fact][1])
const VEHICLE = namesOf(false)
const DAY = [...(['RouteID', 'RouteDate', 'checksOfDay'] as const), ...namesOf(true)]

function takeUp(waiting: Partial<RouteData>): void {
  const { RouteDate, routeTractorID, routeODEnd } = routeData
  // `RouteDate` is a midnight at the driver's home terminal. At a sign-in that isn't known yet, so it may be another one's.
  const itsDay = dayHere(waiting.RouteDate ?? 0)
  // If it is of the snapshot's day, or of today, all of it counts. Of another day, only the vehicle does: the driver has kept that since.
  const isOfThisDay = waiting.RouteDate === RouteDate || itsDay === todayMidnight()
  if (!isOfThisDay && waiting.routeTractorID) takeTruck(waiting.routeTractorID)
  fieldsOf(routeData, isOfThisDay ? [...DAY, ...VEHICLE] : VEHICLE).bringBack(waiting as never)
  if (routeTractorID === routeData.routeTractorID) joinOdometers({ routeODEnd })
}
