import { build } from '../../core/build.ts'

/** What a stop is that the driver adds: an agriculture source, the day's reporting location, or just a stop. */
export function kindOfStop(): 'source' | 'terminal' | 'stop' {
  const { agriculture, ogm, shortHaulDriver, construction, waste, passenger } = build
  if (agriculture) return 'source'
  return ogm || shortHaulDriver || construction || waste || passenger ? 'terminal' : 'stop'
}
