import { reactive } from 'vue'

const starters: (() => void)[] = []

/** Shared state with first values, which `resetRecords` brings back for a test or a restart. */
export function record<T extends object>(firstValues: () => T): T {
  const state = reactive(firstValues()) as T
  starters.push(() => {
    const first = firstValues()
    for (const key of Object.keys(state)) if (!(key in first)) delete state[key as keyof T]
    Object.assign(state, first)
  })
  return state
}

export function resetRecords(): void {
  for (const start of starters) start()
}
