// A driver's day as others read it: an officer on the screen, on paper and in the file. And as the driver reads it
// himself.
import { setTimeout as trulyWait } from 'node:timers/promises'
import { MINUTE, SECOND } from '../../src/core/text/units.ts'
import { dateDiffInDays, todayMidnight } from '../../src/core/time/clock.ts'
import { formatDate } from '../../src/core/time/dateTexts.ts'
import { generateEldFileEightDays } from '../../src/eldfile/generate.ts'
import { setCurrentLogDate } from '../../src/elog/day/shownDay.ts'
import { todaysTruck } from '../../src/home/panels/today.ts'
import { isShownViolation, shownViolations } from '../../src/hos/exemptions/exemptions.ts'
import { eLogData } from '../../src/records/log/eLogData.ts'
import { printElog, printLogDayList, printPanel, setPrintDays } from '../../src/roadside/print/printPanel.ts'
import { recapOf } from '../../src/roadside/view/dayRecord.ts'
import { mainFacts, otherFacts } from '../../src/roadside/view/facts.ts'
import type { simulatedDay } from '../day.ts'
import { receiptPrinter } from '../phone/receiptPrinter.ts'
import type { SimulatedUsbDrive } from '../phone/wifi.ts'
import { readEldFile } from './readEldFile.ts'

export type Day = Awaited<ReturnType<typeof simulatedDay>>
type Opened = Pick<Day, 'phone' | 'time'> & { server: Pick<Day['server'], 'holdings'> }

const DUTIES = ['Off Duty', 'Sleeping', 'Driving', 'On Duty']
const dutiesOf = (items: { startTime: number; status: number }[]) =>
  items.map(({ startTime, status }) => `${formatDate(startTime, 'HH:mm')} ${DUTIES[status]}`)

export async function onScreen(day: number) {
  const record = await recapOf(day)
  const facts = new Map([...mainFacts(record), ...otherFacts(record)])
  return {
    miles: record.eLogDist,
    place: facts.get('Current Location') ?? facts.get('Last Location'),
    truck: record.routeTractorName,
    duties: dutiesOf(record.log.items),
    violations: record.log.violations.filter(isShownViolation).map(({ desc }) => desc),
    odometer: facts.get('Odometer'),
    engineHours: facts.get('Engine Hours'),
    exempt: record.exemption,
  }
}

export async function printed(
  { phone, time }: Omit<Opened, 'server'>,
  day = todayMidnight(),
): Promise<string> {
  const printer = receiptPrinter()
  phone.bluetoothLe.comesNear(printer.device)
  setPrintDays()
  printElog()
  await time.passes(SECOND)
  printPanel.printDayList[dateDiffInDays(day, todayMidnight())].printIt = true
  void printLogDayList(todayMidnight())
  await time.passes(2 * MINUTE)
  return printer.paper.map(({ text }) => text).join('\n')
}

export async function onPaper(opened: Omit<Opened, 'server'>, day: number) {
  const text = await printed(opened, day)
  const fact = (name: string) => new RegExp(`^${name}: (.*)$`, 'm').exec(text)?.[1]
  const duties = text.matchAll(/^(\d+):(\d\d) ([AP])M +(Off Duty|Sleeping|Driving|On Duty) /gm)
  return {
    miles: Number(fact('(?:Miles|KM) today')),
    place: fact('(?:Current|Last) Location'),
    truck: fact('Truck'),
    exempt: fact('Exempt'),
    duties: [...duties].map(([, hour, minute, half, duty]) => {
      const hours = (Number(hour) % 12) + (half === 'P' ? 12 : 0)
      return `${String(hours).padStart(2, '0')}:${minute} ${duty}`
    }),
  }
}

export async function sentFile({ time, server }: Omit<Opened, 'phone'>) {
  const before = server.holdings.received.sentLogs?.length ?? 0
  void generateEldFileEightDays({ inspectorMessage: 'Scale 7,\r\nlane “2”' })
  const sent = () => (server.holdings.received.sentLogs ?? []).slice(before) as { BODY: string }[]
  for (let tries = 0; tries < 30 && sent().length === 0; tries++) {
    // On a busy machine, packing the file takes longer than the stepped time waits.
    if (tries > 0) await trulyWait(200)
    await time.passes(20 * SECOND)
  }
  return readEldFile(atob(sent()[0].BODY))
}

/** On his own drive: the phone needs no network for that. */
export async function savedFile({ phone, time }: Pick<Opened, 'phone' | 'time'>) {
  const drive = phone.usbDrive as SimulatedUsbDrive
  drive.files = {}
  void generateEldFileEightDays({ saveToUSBDrive: true })
  for (let tries = 0; tries < 30 && Object.keys(drive.files).length === 0; tries++) {
    if (tries > 0) await trulyWait(200)
    await time.passes(SECOND)
  }
  return readEldFile(Object.values(drive.files)[0])
}

/**
 * The day as an officer's computer works it out. Each event tells the truck's miles up to it. If the day ends in the
 * middle of a drive, or another truck follows it, the records of the engine's start and stop tell them.
 */
export const inFile = async (opened: Omit<Opened, 'phone'>, day: number) => dayIn(await sentFile(opened), day)

export function dayIn({ segments, faults }: Awaited<ReturnType<typeof sentFile>>, day: number) {
  const date = formatDate(day, 'MM/DD/YYYY').replace(/(..).(..).../, '$1$2')
  const events = segments['ELD Event List:'].filter((event) => event[5] === date)
  const power = segments['CMV Engine Power-Up and Shut Down Activity:'].filter((event) => event[2] === date)
  const trucks = segments['CMV List:']
  const miles = trucks.map(([number]) => {
    const own = events.filter((event) => event[12] === number)
    const [up, down] = power.filter((event) => event[8] === number).map((event) => Number(event[4]))
    const last = own.at(-1)
    const drivesOn = last && ['1,3', '2,1'].includes(`${last[3]},${last[4]}`)
    return drivesOn ? down - up : Number(last?.[7] ?? 0)
  })
  const [, , [truck], , [, exempt], [, , lat, lon, odometer, engineHours]] =
    segments['ELD File Header Segment:']
  return {
    faults,
    miles: miles.reduce((all, driven) => all + driven, 0),
    place: [lat, lon],
    odometer,
    engineHours,
    truck,
    exempt,
    duties: events
      .filter((event) => event[3] === '1')
      .map(
        ([, , , , code, , clock]) => `${clock.slice(0, 2)}:${clock.slice(2, 4)} ${DUTIES[Number(code) - 1]}`,
      ),
    shutDown: power.at(-1)?.[3],
  }
}

/** Today, as the driver sees it on his own page. */
export async function atHome() {
  return {
    ...(await onPage(todayMidnight())),
    truck: todaysTruck(),
    violations: shownViolations(eLogData.currentDayViolations)?.map(({ desc }) => desc) ?? [],
  }
}

/** A day on his log page. */
export async function onPage(day: number) {
  await setCurrentLogDate(day)
  const { items, violations } = eLogData
  return {
    duties: dutiesOf(items),
    violations: violations.filter(isShownViolation).map(({ desc }) => desc),
  }
}
