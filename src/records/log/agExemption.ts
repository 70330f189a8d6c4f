// Whether the agriculture exemption counts for the driver now. Written by location/ and manifest/; `manualExemption` by hos/.
import { record } from '../../core/record.ts'

export type AgExemption = {
  /** The truck is within the radius around today's source of farm goods. */
  agExempt: boolean
  /** Air miles to the edge of that radius; undefined before the first position. */
  agDist: number | undefined
  /** The source from which the distance counts. */
  source?: { lat: number; lon: number; at: number; name: string; jobId: number }
  /** The driver has claimed the exemption by hand, in the running duty. */
  manualExemption: boolean
  /** The driver is shown that he is exempt. */
  currExempt: boolean
  /** The log day on which the driver was last asked for his sources. */
  askAgSources: number
}

export const agExemption = record<AgExemption>(() => ({
  agExempt: false,
  agDist: undefined,
  manualExemption: false,
  currExempt: false,
  askAgSources: 0,
}))
