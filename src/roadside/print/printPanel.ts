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
  /** Today first. A day stays the one of its label, also after midnight. */
  printDayList: [] as { day: number; printIt: boolean }[],
  /** Empty until one was heard. */
  eLogPrinterAddr: '',
}))

/** As the view opens: no day is ticked, no printer known. */
export function setPrintDays(): void {
  Object.assign(printPanel, { printDayList: [], eLogPrinterAddr: '' })
}

/**
 * The tap that opens the panel: looks for the printer while the officer chooses the days. Behind a restart the view
 * opens before anybody knows in which country the truck stands.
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

/** A printer has one sheet of paper. */
const inTurn = turns()

/** Prints the ticked days, today first. `shownDay`: the one that the officer looks at. */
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
