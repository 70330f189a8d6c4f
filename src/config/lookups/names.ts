import { cleanReason } from '../../core/text/texts.ts'
import { type Location, referenceLists } from '../../records/carrier/referenceLists.ts'

/** Compares without regard to capitals. An empty `wanted` matches nothing, not even an entry without a name. */
export const sameText = (text: string | null | undefined, wanted: string) =>
  Boolean(wanted) && text?.toUpperCase() === wanted.toUpperCase()

const driverOf = (id: number) => referenceLists.driverList.find(({ ID }) => ID === id)

export const getDriverNameFromID = (id: number): string => cleanReason(driverOf(id)?.DR ?? '')
export const getDriverEmailFromID = (id: number): string => driverOf(id)?.PE ?? ''
export const getRateNameFromID = (id: number): string =>
  cleanReason(referenceLists.jobRates.find(({ ID }) => ID === id)?.RN ?? '')

/** This and the next one return -1 if no entry has the name. If two have it, the last one counts. */
export const getDriverIDFromName = (name: string): number =>
  referenceLists.driverList.findLast(({ DR }) => sameText(DR, name))?.ID ?? -1
export const getJobIDFromName = (name: string): number =>
  referenceLists.activejobs.findLast(({ JobName }) => sameText(JobName, name))?.JobID ?? -1

/** Empty for a place that was chosen on the map: it has no address. */
export const townOf = ({ JobCity, JobState }: Pick<Location, 'JobCity' | 'JobState'>): string =>
  [JobCity, JobState].filter(Boolean).join(', ')

/** As lists show a location: "Dairy 7 - Laredo, TX". */
export function nameCityState({
  JobName,
  JobCity,
  JobState,
}: Pick<Location, 'JobName' | 'JobCity' | 'JobState'>): string {
  const place = `${JobCity && `${JobCity}, `}${JobState}`
  return place ? `${JobName} - ${place}` : JobName
}
