import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'

/** What is under way with the engine's records, for the driver to see. Written by engine/ only. */
export const backupWork = record(() => ({ what: '' as '' | 'saving' | 'restoring', percent: 0 }))

/** What is over sooner needs no telling. */
const WORTH_TELLING = SECOND

/** Calls back with the share that is done. */
export async function showWork<Value>(
  what: 'saving' | 'restoring',
  run: (progress: (share: number) => void) => Promise<Value>,
): Promise<Value> {
  const begun = performance.now()
  try {
    return await run((share) => {
      if (performance.now() - begun < WORTH_TELLING) return
      Object.assign(backupWork, { what, percent: Math.floor(100 * Math.min(1, Math.max(0, share))) })
    })
  } finally {
    Object.assign(backupWork, { what: '', percent: 0 })
  }
}
