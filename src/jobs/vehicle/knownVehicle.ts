// Today's vehicle as the carrier has it, as far as the phone knows.
import { addAgreed, agreeOn, readAllAgreed, type Shared } from '../../config/agreed.ts'
import { db } from '../../config/db.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { isAlike } from '../../core/changes.ts'
import { record } from '../../core/record.ts'
import type { Statement } from '../../platform/storage/database.ts'
import { VEHICLE, type Vehicle } from '../../records/route/routeData.ts'

/** As far as he tells it. */
export type Told = Partial<Vehicle>

/**
 * What waited for him when the driver had gone on with another phone, when he had last `begun` to work with this one, and when he came
 * `back` to it.
 */
export type Overtaken = Vehicle & { begun: number; back: number }

/** `sent`: what he may have heard since they last agreed. The last word comes first. */
export type Known = { agreed: Told | undefined; sent: Told[]; overtaken: Overtaken | undefined }

/** What a full phone hasn't stored: until the next run it knows that all the same. */
const unstored = record(() => ({ driver: 0, agreed: undefined as Told | undefined }))

export async function knownVehicle(): Promise<Known> {
  const copies = await readAllAgreed()
  const copiesOf = (name: Shared) => copies.flatMap(({ what, copy }) => (what === name ? [copy] : []))
  const [stored] = copiesOf('vehicle') as Told[]
  const [overtaken] = copiesOf('overtaken') as Overtaken[]
  const agreed = (unstored.driver === getPeopleID() && unstored.agreed) || stored
  return { agreed, sent: (copiesOf('word') as Told[]).reverse(), overtaken }
}

/** Before it is sent, or it isn't: he may hear what is new in it, and his answer be lost. */
export async function noteVehicleSent(vehicle: Vehicle): Promise<boolean> {
  const { agreed = {} } = await knownVehicle()
  const news = VEHICLE.filter((name) => !isAlike(agreed[name], vehicle[name]))
  const word = Object.fromEntries(news.map((name) => [name, vehicle[name]]))
  return news.length === 0 || (await db.transact(addAgreed('word', 0, word))).ok
}

/** He has said so, or yes to it. `news` is stored with it, or neither is. */
export async function agreeOnVehicle(agreed: Told, news: Statement[]) {
  const driver = getPeopleID()
  const stored = await db.transact([
    ...news,
    ...agreeOn('vehicle', 0, agreed, driver),
    ...agreeOn('overtaken', 0, undefined, driver),
  ])
  Object.assign(unstored, { driver, agreed: stored.ok ? undefined : agreed })
  return stored
}
