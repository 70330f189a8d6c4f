/*
 * Keeps a tracker's state and its queue of positions in IndexedDB. The state is one record under a
 * fixed key, so each save replaces the last; a position's key is the id that `remove` takes.
 */
import type { TrackerStore } from '../tracker/tracker.ts'
import { inDrawer } from './localStore.ts'

const STATE = 'state'

export const browserTrackerStore = (): TrackerStore => ({
  load: () => inDrawer('tracker', 'readonly', (store) => store.get(STATE)),
  async save(remembered) {
    await inDrawer('tracker', 'readwrite', (store) => store.put(remembered, STATE))
  },
  async add(body) {
    await inDrawer('positions', 'readwrite', (store) => store.add(body))
  },
  async next(newestFirst) {
    // Without a key range, the cursor starts at the lowest key, or with 'prev' at the highest.
    const cursor = await inDrawer('positions', 'readonly', (store) =>
      store.openCursor(null, newestFirst ? 'prev' : 'next'),
    )
    return cursor ? { id: cursor.key as number, body: cursor.value } : undefined
  },
  remove: (id) => inDrawer('positions', 'readwrite', (store) => store.delete(id)),
  count: () => inDrawer('positions', 'readonly', (store) => store.count()),
})
