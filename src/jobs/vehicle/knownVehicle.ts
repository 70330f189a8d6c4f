// Today's vehicle as the carrier has it, as far as the phone knows.
import { addAgreed, agreeOn, readAgreed, readAgreedFrom } from '../../config/agreed.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { isAlike } from '../../core/changes.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { VEHICLE, type Vehicle } from '../../records/route/routeData.ts'

/** As far as he tells it. */
export type Told = Partial<Vehicle>

/** `sent`: what he may have heard since they last agreed. The last word comes first. */
export type Known = { agreed: Told | undefined; sent: Told[] }

export async function knownVehicle(): Promise<Known> {
  const [agreed, sent] = await Promise.all([
    readAgreed<Told>('vehicle'),
    readAgreedFrom<Told>('word', getPeopleID(), 0, 0),
  ])
  return { agreed, sent: sent.ok ? sent.value.map(({ copy }) => copy).reverse() : [] }
}

/** Before it is sent: he may hear what is new in it, and his answer be lost. */
export async function noteVehicleSent(vehicle: Vehicle): Promise<void> {
  const { agreed = {} } = await knownVehicle()
  const news = VEHICLE.filter((name) => !isAlike(agreed[name], vehicle[name]))
  if (news.length === 0) return
  await db.transact(addAgreed('word', 0, Object.fromEntries(news.map((name) => [name, vehicle[name]]))))
}

/** For the transaction that takes his yes in. */
export const vehicleHeard = (vehicle: Vehicle): Statement[] => [
  ...agreeOn('vehicle', 0, vehicle),
  ...agreeOn('word', 0),
]
