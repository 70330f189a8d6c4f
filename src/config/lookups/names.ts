import { cleanReason } from '../../core/text/texts.ts'
import { type Location, referenceLists } from '../../records/carrier/referenceLists.ts'

/** A list entry that lacks its name belongs to nobody. */
export const sameText = (text: string | null | undefined, wanted: string) =>
  Boolean(wanted) && text?.toUpperCase() === wanted.toUpperCase()

const driverOf = (id: number) => referenceLists.driverList.find(({ ID }) => ID === id)

export const getDriverNameFromID = (id: number): string => cleanReason(driverOf(id)?.DR ?? '')
export const getDriverEmailFromID = (id: number): string => driverOf(id)?.PE ?? ''
export const getRateNameFromID = (id: number): string =>
  cleanReason(referenceLists.jobRates.find(({ ID }) => ID === id)?.RN ?? '')

/** Of two with the same name the later one; -1 for a name that nobody bears. */
export const getDriverIDFromName = (name: string): number =>
  referenceLists.driverList.findLast(({ DR }) => sameText(DR, name))?.ID ?? -1
export const getJobIDFromName = (name: string): number =>
  referenceLists.activejobs.findLast(({ JobName }) => sameText(JobName, name))?.JobID ?? -1

/** A place that was chosen on the map has no address. */
export const townOf = ({ JobCity, JobState }: Pick<Location, 'JobCity' | 'JobState'>): string =>
  [JobCity, JobState].filter(Boolean).join(', ')

/** A location as a list shows it. */
export function nameCityState({
  JobName,
  JobCity,
  JobState,
}: Pick<Location, 'JobName' | 'JobCity' | 'JobState'>): string {
  const place = `${JobCity && `${JobCity}, `}${JobState}`
  return place ? `${JobName} - ${place}` : JobName
}
