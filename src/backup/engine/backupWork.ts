import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'

/** The progress of a backup of the engine's records, for the driver to see. Only this folder writes it. */
export const backupWork = record(() => ({ what: '' as '' | 'saving' | 'restoring', percent: 0 }))

/** Work that is over sooner isn't shown. */
const WORTH_TELLING = SECOND

/** Shows the progress of `run`, which tells the share that is done, from 0 to 1. */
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
