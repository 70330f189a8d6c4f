// What a sign-in makes of the phone's last run.
import { SINCE_DOUBTED, SINCE_LOG_ENDS, SINCE_TAKEN_OVER } from '../../recording/day/dutyAfterSignIn.ts'

export type LastRun = {
  /** Nobody else has had the phone since: its settings are his. */
  wasHis: boolean
  /** By the carrier's word, where he signed in last. Unknown where it speaks of the sign-in here whose answer was lost. */
  lastPhone: 'this one' | 'another one' | 'unknown' | 'none'
  /** The carrier's word may be wrong, or his log still waits for the carrier's copy, or is lost. */
  isLogInDoubt: boolean
  /** The carrier wants his log to begin anew here. */
  isLogRecalled: boolean
}

export type Kept = {
  /** With the home terminal that he had the phone remember. */
  settings: 'stand' | 'begin anew'
  /** In doubt, it goes up only when the carrier's copy has joined it. */
  log: 'stands' | 'is in doubt' | 'is dropped'
  /** Or what stands for its beginning until his log tells it. */
  duty: 'goes on' | number
  /** Truck and papers yield to what he may have said since; the stops where he still was, to where he has been. */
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
