// What today's route says of its vehicle and load, and who comes along. Nobody else writes it, but for `takeTruck` and
// `takeTrailer`: others have papers of their own.
import { build } from '../../core/build.ts'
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

/** As the carrier tells them. Where he knows nothing, also by the word "null", the phone keeps what it has. */
export const followPapers = (told: Partial<Papers>) =>
  takePapers(Object.fromEntries(Object.entries(told).filter(([, text]) => cleanEntry(text) !== '')))

/** 0 is none. */
export const takeCoDriver = (id: number) =>
  Object.assign(routeData, { routeCoDriverID: id, CoDriverName: getDriverNameFromID(id) })

/** A lite app knows no drivers but by their names. */
export const nameCoDriver = (name: string) => Object.assign(routeData, { CoDriverName: cleanEntry(name) })

/** As the carrier tells it. Nobody is told as no co-driver: the phone keeps the one that it knows. */
export function followCoDriver(id: number, name: string | undefined): void {
  if (!build.liteVer && id !== 0) takeCoDriver(id)
  if (build.liteVer && name !== undefined) nameCoDriver(name)
}
