/*
 * Prints logs on a simulated receipt printer and checks what the paper and the dialogs say.
 * `atRoadside` sets up a phone, a printer and a stepped clock, and its `prints` goes the officer's
 * way: open the panel, tick days, print, read the paper. The printer is out of reach until a test
 * calls `comesNear`, which has to happen before the panel opens, as the search starts there. The
 * simulated day is 10 June 2026, and starts at 7:00 unless a test sets another time.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { receiptPrinter } from '../../../sim/phone/receiptPrinter.ts'
import { db } from '../../config/db.ts'
import { storeSettings } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { CANADIAN_RULES } from '../../core/cycles.ts'
import { HOUR, MINUTE, SECOND } from '../../core/text/units.ts'
import { dayDelta, todayMidnight } from '../../core/time/clock.ts'
import { LOG_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { refused } from '../../platform/tried.ts'
import { become } from '../../recording/dutyChange.ts'
import { IN_YARD_MOVE } from '../../records/log/duty.ts'
import { storeELDSummary } from '../../records/log/eldSummaryObj.ts'
import { FUEL, ON_DUTY, US_VIOLATION } from '../../records/log/elogRow.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { printElog, printLogDayList, printPanel, setPrintDays } from './printPanel.ts'

/**
 * `from` moves the start of the simulated clock, for the test that crosses midnight.
 */
async function atRoadside(from?: string) {
  const opened = await simulatedDay({ from })
  const { phone, time } = opened
  const printer = receiptPrinter()
  // The panel is shared by all tests in this file. Without the reset, ticks and the printer's
  // address would leak from one test into the next.
  setPrintDays()
  return {
    ...opened,
    printer,
    comesNear: () => phone.bluetoothLe.comesNear(printer.device),
    /** The officer opens the panel and ticks these days. */
    async prints(...daysBack: number[]) {
      printElog()
      // Gives the search time to store the printer's address. Printing before that would end with
      // "no printer".
      await time.passes(SECOND)
      // Sets each entry, not only the wanted ones: reopening the panel keeps old ticks, and a
      // second call would print the days of the first again.
      for (const [back, entry] of printPanel.printDayList.entries()) entry.printIt = daysBack.includes(back)
      // Not awaited, because the printout waits on the stepped clock, which moves only in the next
      // line.
      void printLogDayList(todayMidnight())
      // Ample: a text of 2000 characters goes out in 100 pieces with 10 ms after each, and one
      // more second at the end.
      await time.passes(2 * MINUTE)
      const lines = printer.paper.map(({ text }) => text)
      // Comes after the lines are read, and leaves the next call with only its own lines.
      printer.tearOff()
      return lines
    },
  }
}

/**
 * One such line stands in the header of each printed day, so this tells which days were printed
 * and in what order.
 */
const dates = (lines: string[]) => lines.filter((line) => line.startsWith('Record Date'))

test('the officer gets the ticked days on paper, today first', async () => {
  const { prints, comesNear, driver, time } = await atRoadside()
  await driver.goes(ON_DUTY)
  await become({ move: IN_YARD_MOVE })
  await time.passes(MINUTE)
  comesNear()
  // The later day is named last on purpose: the order on paper comes from the panel's list, not
  // from the order of ticking.
  const lines = await prints(3, 0)
  expect(dates(lines)).toEqual(['Record Date: 06/10/2026', 'Record Date: 06/07/2026'])
  const begun = lines.indexOf('07:00 AM On Duty  256382   Joplin, MO')
  // The move stands below its duty, indented by the nine characters of the time column.
  expect(lines[begun + 1]).toBe('         Yard Move')
})

test('once the truck is known to stand in Canada, the panel offers two weeks, and keeps its ticks', async () => {
  await atRoadside()
  printElog()
  printPanel.printDayList[3].printIt = true
  // Changed between two openings of the panel, as when the country becomes known late.
  hoursLeft.ruleCountry = CANADIAN_RULES
  printElog()
  // Gives the positions of the ticked days. Others yield an empty array, which `flatMap` drops.
  const ticked = printPanel.printDayList.flatMap(({ printIt }, back) => (printIt ? back : []))
  // Today and the 14 days before it. The list grows at its older end, so the ticked day keeps
  // position 3.
  expect([printPanel.printDayList.length, ticked]).toEqual([15, [3]])
})

test('a day with all that a day can hold', async () => {
  const { prints, comesNear } = await atRoadside()
  comesNear()
  // Without the first setting the remarks would read "None". The second has odometers printed in
  // kilometers: the 415402 miles below become 668525.
  await storeSettings({ SHOW_VIOLATION_ROADSIDE: 1, METRIC: 1 })
  const yesterday = dayDelta(todayMidnight(), -1)
  const insert = `INSERT INTO elog (peopleid, logdate, status, starttime, endtime, reason, odometer, assetid, city, state)
    VALUES (?, ?, ?, ?, ?, ?, 415402, 41, 'Rolla', 'MO')`
  const noon = yesterday + 12 * HOUR
  // The reason matters: a violation without one is left out of the remarks.
  await db.write(insert, [getPeopleID(), yesterday, US_VIOLATION, noon, noon + HOUR, 'Snow on the pass'])
  await db.write(insert, [getPeopleID(), yesterday, FUEL, noon + HOUR, noon + 2 * HOUR, ''])
  const inspected = `INSERT INTO elog (peopleid, logdate, status, starttime, endtime, inspectiontime, odometer, defects, inspectionassetid)
    VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`
  // 7:15 and 14:00. The first shows on paper that the leading zero is dropped.
  const [morning, evening] = [yesterday + 7.25 * HOUR, yesterday + 14 * HOUR]
  const driver = getPeopleID()
  await db.write(inspected, [driver, yesterday, 6, morning, noon, String(morning), 415_000, '2', 41])
  // The trailer has no odometer, so its second line on paper ends after the place.
  await db.write(inspected, [driver, yesterday, 9, evening, evening + HOUR, String(evening), null, '0', 61])
  // Both summaries say 2 defects, but the paper shows 0 for the trailer: the printed count is that
  // of the row in `elog`.
  const written = { AssetType: 1, Comment: '', TrailerName: '', Defects: 2, ODReading: 415_000 }
  const Location = 'Joplin, MO'
  storeELDSummary(yesterday, {
    Inspections: [
      { ...written, InspTime: morning, DutyStatus: 6, AssetID: 41, Location },
      { ...written, InspTime: evening, DutyStatus: 9, AssetID: 61, Location },
    ],
  })
  // Written now, about yesterday. It is listed with yesterday's events, yet with the present time,
  // 07:00.
  await saveEldEdits('Updating log', { type: LOG_EDIT, logDate: yesterday })

  const lines = await prints(1)
  // Starts at the remarks, so the snapshot leaves out the header and the recap.
  expect(lines.slice(lines.indexOf('Remarks'))).toMatchInlineSnapshot(`
    [
      "Remarks",
      "--------------------------------",
      "12:00 PM: Snow on the pass",
      "",
      "Duty Log",
      "--------------------------------",
      "TIME     TYPE     ODOMETER LOCATION",
      "00:00 AM Off Duty 412024   Joplin, MO",
      "05:30 AM On Duty  412024   Joplin, MO",
      "         Pre-trip inspection",
      "06:00 AM Driving  412024   Joplin, MO",
      "07:20 AM On Duty  412147   Springfield, MO",
      "         Unloading",
      "08:30 AM Driving  412147   Springfield, MO",
      "10:20 AM On Duty  412316   Rolla, MO",
      "         Delivery",
      "11:00 AM Off Duty 412316   Rolla, MO",
      "         30 Minute Break",
      "11:40 AM Driving  412316   Rolla, MO",
      "2:50 PM  On Duty  412607   Joplin, MO",
      "         Post-trip inspection",
      "3:20 PM  Off Duty 412607   Joplin, MO",
      "",
      "",
      "Inspection Log",
      "--------------------------------",
      "ASSET                    TIME     DEFECTS",
      "LOCATION                 ODOMETER",
      "Pre-T Tractor-Truck 118  7:15        2",
      "Joplin, MO               667878",
      "Post-T Trailer 5302      14:00       0",
      "Joplin, MO               ",
      "",
      "",
      "Fuel Log",
      "--------------------------------",
      "ASSET   ODOMETER  TIME  LOCATION",
      "Truck 118 668525    13:00 Rolla, MO",
      "",
      "",
      "Event Log",
      "--------------------------------",
      "Driver HOS Edit, Updating log",
      "   TIME: 07:00, LOCATION: 37.07, -94.54",
      "",
      "Log# 211613",
      "",
      "END LOG ------------------------",
      "",
      "",
    ]
  `)
})

test('the printer is free again after a printout', async () => {
  const { prints, comesNear, phone, printer } = await atRoadside()
  comesNear()
  expect(dates(await prints(1))).toEqual(['Record Date: 06/09/2026'])
  // The printer no longer answers to this phone: the connection was closed after the printout.
  expect(await phone.bluetoothLe.signal(printer.device.id)).toMatchObject({ ok: false })
  expect(dates(await prints(2))).toEqual(['Record Date: 06/08/2026'])
})

test('after midnight the paper still tells of the day that was ticked', async () => {
  const { comesNear, printer, time } = await atRoadside('2026-06-10T23:50')
  comesNear()
  printElog()
  printPanel.printDayList[1].printIt = true
  // It is now 00:05 on 11 June. If days were counted back from today at printing, the second entry
  // would be 10 June.
  await time.passes(15 * MINUTE)
  void printLogDayList(todayMidnight())
  await time.passes(2 * MINUTE)
  expect(dates(printer.paper.map(({ text }) => text))).toEqual(['Record Date: 06/09/2026'])
})

test('without a printer the officer reads why nothing comes', async () => {
  const { prints, phone } = await atRoadside()
  expect(await prints(0)).toEqual([])
  // `comesNear` was never called, so the address is still empty when the print begins.
  expect(phone.dialogs.open.map(({ title }) => title)).toEqual(['NO PRINTER'])
})

// The two ways a write can fail: it resolves with a refusal, or it rejects. The first ends the
// writing quietly, the second is caught around the whole print, and both must lead to the same
// dialog.
test.each([
  { when: 'the printer no longer takes it', write: async () => refused('failed') },
  { when: 'the app is at fault', write: () => Promise.reject(new TypeError('length of undefined')) },
])('a printout that ends early says so, when $when', async ({ write }) => {
  const { prints, comesNear, phone } = await atRoadside()
  comesNear()
  // Replaced before the first piece goes out, so the paper stays empty.
  phone.bluetoothLe.write = write
  expect(await prints(0)).toEqual([])
  expect(phone.dialogs.open.map(({ title }) => title)).toEqual(['PRINT PROBLEM'])
})

test('a browser has the officer pick the printer, and lets the app write only to the service named then', async () => {
  const { prints, comesNear, phone, printer } = await atRoadside()
  comesNear()
  const [{ service }] = printer.device.offers!
  // Once `choose` exists, the search uses it instead of scanning. The printer is handed over only
  // if both its name and its service were asked for, so a request without the service would leave
  // the paper empty.
  phone.bluetoothLe.choose = async ({ names, services }) =>
    names.some((name) => printer.device.name.startsWith(name)) && services.includes(service)
      ? printer.device
      : undefined
  expect(dates(await prints(0))).toHaveLength(1)
})
