import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { PUMPS_KM } from './feet.ts'
import { kmOf, note, type Trucker, type Yard } from './yard.ts'

export function getsOut(yard: Yard, trucker: Trucker): void {
  note(yard, trucker, `stands beside ${trucker.truck.AN}`)
  const km = kmOf(trucker.truck)
  // A driver who is on foot already walks to his truck.
  trucker.feet = { km: trucker.feet?.km ?? km, to: km }
}

export async function walksToPumps(yard: Yard, trucker: Trucker): Promise<void> {
  if (!trucker.feet) getsOut(yard, trucker)
  note(yard, trucker, 'walks to the pumps')
  trucker.feet!.to = PUMPS_KM
  await yard.time.passes(2 * MINUTE)
}

/** The driver waits until his truck stands in the yard, walks to it, and gets in. */
export async function getsIn(yard: Yard, trucker: Trucker): Promise<void> {
  const { feet, truck } = trucker
  if (!feet) return
  while (truck.truck.saved().isDriving) await yard.time.passes(10 * SECOND)
  feet.to = kmOf(truck)
  while (feet.km !== feet.to) await yard.time.passes(5 * SECOND)
  note(yard, trucker, `gets into ${truck.AN}`)
  trucker.feet = undefined
  await yard.time.passes(MINUTE)
}
