import type { Drive } from './diary.ts'
import type { Due } from './dueLog.ts'
import type { Told } from './readers.ts'
import type { Person, World } from './world.ts'

/** One driver's days: what all are told of them, and what they should be. `unclaimed`: what is listed as unidentified, or asked about. */
export type Case = Told & {
  world: World
  person: Person
  since: number
  dues: Due[]
  claimed: Drive[]
  unclaimed: Drive[]
  /** Parts of the claimed drives, while his phone slept or the app had ended. */
  unheard: Drive[]
}
