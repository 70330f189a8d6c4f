// What a sign-in makes of the phone's last run.

export type LastRun = {
  /** Nobody else has had the phone since: its settings are his. */
  wasHis: boolean
  /** By the carrier's word he has signed in nowhere else since his last run here. */
  wasHereLast: boolean
  /** The carrier's word may be wrong, or his log still waits for the carrier's copy. */
  isLogInDoubt: boolean
  /** The carrier wants his log to begin anew here. */
  isLogRecalled: boolean
}

export type Kept = {
  /** With the home terminal that he had the phone remember. */
  settings: 'stand' | 'begin anew'
  /** In doubt, it goes up only when the carrier's copy has joined it. */
  log: 'stands' | 'is in doubt' | 'is dropped'
  duty: 'goes on' | 'as his log ends'
  /** Truck, papers and open stops. */
  route: 'stands' | 'is dropped'
}

export function keptOf({ wasHis, wasHereLast, isLogInDoubt, isLogRecalled }: LastRun): Kept {
  const isLogSure = wasHereLast && !isLogInDoubt && !isLogRecalled
  return {
    settings: wasHis ? 'stand' : 'begin anew',
    log: isLogRecalled ? 'is dropped' : isLogSure ? 'stands' : 'is in doubt',
    duty: wasHis && isLogSure ? 'goes on' : 'as his log ends',
    route: wasHereLast ? 'stands' : 'is dropped',
  }
}
