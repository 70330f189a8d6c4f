// Which parts of the phone's last run still count for the driver who signs in.
import { SINCE_DOUBTED, SINCE_LOG_ENDS, SINCE_TAKEN_OVER } from '../../recording/day/dutyAfterSignIn.ts'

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
  /** A number stands for the begin of the present duty, which isn't known before the log has come. */
  duty: 'goes on' | number
  /** `may be old`, `is old`: the driver may have named another truck or reached other stops since, on his other phone. */
  route: 'stands' | 'may be old' | 'is old'
}

export function keptOf({ wasHis, lastPhone, isLogInDoubt, isLogRecalled }: LastRun): Kept {
  const isLogSure = lastPhone === 'this one' && !isLogInDoubt && !isLogRecalled
  const since = {
    'this one': isLogSure ? SINCE_LOG_ENDS : SINCE_DOUBTED,
    'another one': SINCE_TAKEN_OVER,
    unknown: SINCE_DOUBTED,
    none: SINCE_LOG_ENDS,
  }
  const routes = {
    'this one': 'stands',
    'another one': 'is old',
    unknown: 'may be old',
    none: 'is old',
  } as const
  return {
    settings: wasHis ? 'stand' : 'begin anew',
    log: isLogRecalled ? 'is dropped' : isLogSure ? 'stands' : 'is in doubt',
    duty: wasHis && isLogSure ? 'goes on' : since[lastPhone],
    route: routes[lastPhone],
  }
}
