import { build, isShortHaulBuild } from '../../core/build.ts'

/** What the driver adds in this edition: an agriculture source, the day's reporting location, or just a stop. */
export function kindOfStop(): 'source' | 'terminal' | 'stop' {
  if (build.agriculture) return 'source'
  return isShortHaulBuild() ? 'terminal' : 'stop'
}

const PAGES = {
  source: 'unscheduledstopag',
  terminal: 'unscheduledstopoil',
  stop: 'unscheduledstop',
} as const

export const stopPage = () => PAGES[kindOfStop()]
