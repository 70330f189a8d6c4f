// How the driver stands to the agriculture exemption. Written by location/ and manifest/; the manual one by hos/.
import { record } from '../../core/record.ts'

export type AgExemption = {
  /** Within the radius around today's source. */
  agExempt: boolean
  /** Air miles to the edge of that radius; undefined before the first position. */
  agDist: number | undefined
  /** Where the distance counts from. */
  source?: { lat: number; lon: number; at: number; name: string; jobId: number }
  /** Claimed by hand in the running duty. */
  manualExemption: boolean
  /** Exempt for today by the text that the driver sees. */
  currExempt: boolean
  /** The day on which the driver was last asked for his sources. */
  askAgSources: number
}

export const agExemption = record<AgExemption>(() => ({
  agExempt: false,
  agDist: undefined,
  manualExemption: false,
  currExempt: false,
  askAgSources: 0,
}))
