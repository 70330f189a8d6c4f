import type { TrackerStore } from '../../tracker/tracker.ts'
import { inDrawer } from './localStore.ts'
import { sealedDrawer } from './sealedDrawer.ts'

const STATE = 'state'

/** The positions are encrypted: they tell where the truck was, and hold the driver's key for the carrier's server. */
export function browserTrackerStore(): TrackerStore {
  const [memory, positions] = [sealedDrawer(inDrawer, 'tracker'), sealedDrawer(inDrawer, 'positions')]
  return {
    async load() {
      const text = await memory.get(STATE)
      return text && JSON.parse(text)
    },
    async save(remembered) {
      await memory.put(JSON.stringify(remembered), STATE)
    },
    add: async (body) => Number(await positions.put(JSON.stringify(body))),
    ids: async () => (await positions.keys()).map(Number),
    async get(id) {
      const text = await positions.get(id)
      return text && JSON.parse(text)
    },
    remove: positions.remove,
    count: positions.count,
  }
}
