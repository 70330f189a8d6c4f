import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { daysOf } from '../../eldfile/load/load.ts'
import { officersDays } from '../../eldfile/officersDays.ts'
import { isDateAOBRD } from '../../elog/aobrd.ts'
import { turns } from '../../platform/turns.ts'
import { cycleRecap } from '../view/cycle.ts'
import { type DayRecord, recapOf } from '../view/dayRecord.ts'
import { printedLog } from './dayText.ts'
import { findPrinter, printOn } from './printer.ts'

export const printPanel = record(() => ({
  /** Today first. The days are instants, so after midnight they are still those of their labels. */
  printDayList: [] as { day: number; printIt: boolean }[],
  /** Empty until a printer was found. */
  eLogPrinterAddr: '',
}))

/** Called when the officer's view opens: no day is ticked, and no printer is known. */
export function setPrintDays(): void {
  Object.assign(printPanel, { printDayList: [], eLogPrinterAddr: '' })
}

/**
 * Called when the panel opens. Looks for the printer while the officer chooses the days. The list of days is made only now:
 * it depends on the country, which isn't known yet when the view opens after a restart.
 */
export function printElog(): void {
  const { printDayList } = printPanel
  printPanel.printDayList = daysOf(officersDays())
    .reverse()
    .map((day) => printDayList.find((known) => known.day === day) ?? { day, printIt: false })
  void findPrinter((address) => {
    printPanel.eLogPrinterAddr = address
  })
}

/** Only one print at a time: two would be mixed on the paper. */
const inTurn = turns()

/** Prints the ticked days, today first. `shownDay`: the day on the officer's screen. */
export function printLogDayList(shownDay: number): Promise<void> {
  const days = printPanel.printDayList.filter(({ printIt }) => printIt).map(({ day }) => day)
  return inTurn(() => printALog(days, isDateAOBRD(shownDay)))
}

async function printALog(days: number[], isAOBRD: boolean): Promise<void> {
  showToast('Your log is printing.', 'long', 'center')
  const text = async () => {
    const records: DayRecord[] = []
    for (const day of days) records.push(await recapOf(day))
    return printedLog(records, isAOBRD, cycleRecap().cycleHoursRemainingPastDays)
  }
  const outcome = await printOn(printPanel.eLogPrinterAddr, text).catch((fault) => {
    deviceLog(`printALog: ${fault}`, 'always')
    return 'broke off' as const
  })
  if (outcome === 'no printer') void showMessage('Could not find a printer.', 'NO PRINTER', 'Close')
  if (outcome === 'broke off')
    void showMessage('The log was not printed to its end. Please try again.', 'PRINT PROBLEM', 'Close')
}
