import type { EldFileData } from '../load/load.ts'
import { driversName, listedName, type PersonName } from './names.ts'

type User = PersonName & { isDriver: boolean }

/** Everybody who drove the trucks, and the driver in any case. Whom nobody can name counts as the driver. */
export function usersOf({ summaries, people, personId, driver }: EldFileData): User[] {
  const ids = [...new Set(summaries.flatMap(({ PeopleForAsset }) => PeopleForAsset))]
  if (ids.length === 0) return [{ ...driversName(driver.name), isDriver: true }]
  const users = ids.map((id) => {
    const colleague = id === personId ? undefined : people.get(id)
    return { ...listedName(colleague ?? driver.name), isDriver: colleague === undefined }
  })
  const isListed = users.some(({ isDriver }) => isDriver)
  return isListed ? users : [...users, { ...listedName(driver.name), isDriver: true }]
}
