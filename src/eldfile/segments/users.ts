import type { EldFileData } from '../load/load.ts'
import { type PersonName, splitName } from './names.ts'

type User = PersonName & { isDriver: boolean }

/** Everybody who drove the trucks, and in any case the driver. A person without a known name counts as the driver. */
export function usersOf({ summaries, people, personId, driver }: EldFileData): User[] {
  const ids = [...new Set(summaries.flatMap(({ PeopleForAsset }) => PeopleForAsset))]
  if (ids.length === 0) return [{ ...splitName(driver.name), isDriver: true }]
  const users = ids.map((id) => {
    const colleague = id === personId ? undefined : people.get(id)
    return { ...splitName(colleague ?? driver.name), isDriver: colleague === undefined }
  })
  const isListed = users.some(({ isDriver }) => isDriver)
  return isListed ? users : [...users, { ...splitName(driver.name), isDriver: true }]
}
