import type { Drive } from './diary.ts'
import type { Due } from './dueLog.ts'
import type { Told } from './readers.ts'
import type { Person, World } from './world.ts'

/** One driver's days: what each reader of his log is told, and what is true. */
export type Case = Told & {
  world: World
  person: Person
  since: number
  dues: Due[]
  claimed: Drive[]
  /** Drives that are listed as unidentified, or that he is asked about. */
  unclaimed: Drive[]
  /** Parts of the claimed drives, while his phone slept or the app had ended. */
  unheard: Drive[]
}
