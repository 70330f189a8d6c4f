// Which parts of the phone's last run still count for the driver who signs in.
import type { UnreadDuty } from '../../config/facts/dutySince.ts'

export type LastRun = {
  /** The last driver on this phone was the same one. */
  wasHis: boolean
  /** Where the driver last signed in, as the carrier says. `unknown`: it may mean a login on this phone that never finished. */
  lastPhone: 'this one' | 'another one' | 'unknown' | 'none'
  /** The phone's log is missing, or waits for the carrier's copy already. */
  isLogInDoubt: boolean
  /** The carrier orders this phone to drop its log. */
  isLogRecalled: boolean
}

export type Kept = {
  /** Includes the home terminal that the phone remembers. */
  settings: 'stand' | 'begin anew'
  /** `is in doubt`: no day is sent before the carrier's copy has come and is joined with it. */
  log: 'stands' | 'is in doubt' | 'is dropped'
  /** `goes on`: the duty of the last run. Otherwise the driver's log tells his duty, once it has been read. */
  duty: 'goes on' | UnreadDuty
  /** `may be old`, `is old`: the driver may have named another truck or reached other stops since, on his other phone. */
  route: 'stands' | 'may be old' | 'is old'
}

export function keptOf({ wasHis, lastPhone, isLogInDoubt, isLogRecalled }: LastRun): Kept {
  const isLogSure = lastPhone === 'this one' && !isLogInDoubt && !isLogRecalled
  const unread = {
    'this one': isLogSure ? 'as logged' : 'in doubt',
    'another one': 'taken over',
    unknown: 'in doubt',
    none: 'as logged',
  } as const
  const routes = {
    'this one': 'stands',
    'another one': 'is old',
    unknown: 'may be old',
    none: 'is old',
  } as const
  return {
    settings: wasHis ? 'stand' : 'begin anew',
    log: isLogRecalled ? 'is dropped' : isLogSure ? 'stands' : 'is in doubt',
    duty: wasHis && isLogSure ? 'goes on' : unread[lastPhone],
    route: routes[lastPhone],
  }
}
