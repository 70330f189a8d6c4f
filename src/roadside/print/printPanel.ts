import { notBuilt } from '../../core/notBuilt.ts'

/** As the view opens: no day is ticked, no printer known. */
export function setPrintDays(): void {
  notBuilt('printDayList')
}

/** The tap that opens the panel: looks for the printer while the officer chooses the days. */
export function printElog(): void {
  notBuilt('printElog')
}
