import { notBuilt } from '../core/notBuilt.ts'

export { checkDayTotals } from '../elog/dayTotals.ts'

/** Brings the log of the last two weeks from the server, or of the two weeks that end with `startDate`. */
export async function getELogData(_startDate?: number): Promise<void> {
  notBuilt('getELogData')
}

/** From now on the phone asks for its driver's log until it holds the last two weeks. */
export function startGetEldTimerCnt(): void {
  notBuilt('startGetEldTimerCnt')
}
