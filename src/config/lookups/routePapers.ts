// Today's papers: number, plate and VIN of truck and trailer, the shipping document, and the co-driver. Only this file writes them, and
// `takeTruck` and `takeTrailer`, as another vehicle has its own plate and VIN.
import { cleanEntry } from '../../core/text/texts.ts'
import type { In } from '../../records/route/papers.ts'
import { routeData } from '../../records/route/routeData.ts'
import { storeSettings } from '../settings.ts'
import { plainVin } from './assets.ts'
import { getDriverNameFromID } from './names.ts'

type Route = In<'route'>
/** Those papers that are texts, as the driver types them: a plate, a shipping document. Ids are left out. */
type Written = { [Name in keyof Route as Route[Name] extends string ? Name : never]: string }
export type WrittenPapers = Omit<Written, 'CoDriverName'>

/** For the driver or the carrier, who tells some of the papers. Those that are left out stay. */
export function takePapers(said: Partial<WrittenPapers>): void {
  for (const [name, text] of Object.entries(said)) {
    if (text === undefined) continue
    const entry = cleanEntry(text)
    Object.assign(routeData, { [name]: name === 'driverEnteredVin' ? plainVin(entry) : entry })
  }
}

/** `id`: 0 is no co-driver. */
export const takeCoDriver = (id: number) =>
  Object.assign(routeData, { routeCoDriverID: id, CoDriverName: getDriverNameFromID(id) })

/** For the lite app, which knows a co-driver only by name. */
export const nameCoDriver = (name: string) => Object.assign(routeData, { CoDriverName: cleanEntry(name) })

/** Today's shipping documents, with those of them that are checks and end with the day. */
export function takeDocuments(document: string, checksOfDay: string): void {
  Object.assign(routeData, { routeTrackingID: cleanEntry(document), checksOfDay })
  void storeSettings({ CHECKS_OF_DAY: JSON.stringify([routeData.RouteDate, checksOfDay]) })
}
