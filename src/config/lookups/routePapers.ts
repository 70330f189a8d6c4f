// What today's route says of its vehicle and load, and who comes along. Nobody else writes it, but for `takeTruck` and
// `takeTrailer`: others have papers of their own.
import { cleanEntry } from '../../core/text/texts.ts'
import { routeData } from '../../records/route/routeData.ts'
import { plainVin } from './assets.ts'
import { getDriverNameFromID } from './names.ts'

export type Papers = Record<
  | 'truckNumber'
  | 'truckLicense'
  | 'driverEnteredVin'
  | 'lteTrailerNumber'
  | 'trailerLicense'
  | 'trailerVin'
  | 'routeTrackingID',
  string
>

/** Somebody says what stands in them. What he leaves out stays. */
export function takePapers(said: Partial<Papers>): void {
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
