// What today's route says of its vehicle and load, and who comes along. Nobody else writes it, but for `takeTruck` and
// `takeTrailer`: others have papers of their own.
import { cleanEntry } from '../../core/text/texts.ts'
import type { In } from '../../records/route/papers.ts'
import { routeData } from '../../records/route/routeData.ts'
import { plainVin } from './assets.ts'
import { getDriverNameFromID } from './names.ts'

type Route = In<'route'>
type Written = { [Name in keyof Route as Route[Name] extends string ? Name : never]: string }
export type WrittenPapers = Omit<Written, 'CoDriverName'>

/** Somebody says what stands in them. What he leaves out stays. */
export function takePapers(said: Partial<WrittenPapers>): void {
  for (const [name, text] of Object.entries(said)) {
    if (text === undefined) continue
    const entry = cleanEntry(text)
    Object.assign(routeData, { [name]: name === 'driverEnteredVin' ? plainVin(entry) : entry })
  }
}

/** 0 is none. */
export const takeCoDriver = (id: number) =>
  Object.assign(routeData, { routeCoDriverID: id, CoDriverName: getDriverNameFromID(id) })

/** A lite app knows no drivers but by their names. */
export const nameCoDriver = (name: string) => Object.assign(routeData, { CoDriverName: cleanEntry(name) })
