// Where the links hand in what a device says.
import { appState } from '../records/app/appState.ts'
import { deviceTalk } from '../records/engine/deviceTalk.ts'
import { engineLink } from '../records/engine/engineLink.ts'
import type { DeviceLine } from './deviceLine.ts'
import { beginHistory } from './iosix/history/pull.ts'
import { hearLines } from './iosix/intake.ts'
import { inspectTruck } from './iosix/live/inspect.ts'
import { beginPT30, hearRecord } from './pt30/intake.ts'
import { forgetToldVin } from './values/readings.ts'
import { showNextValuesAtOnce } from './values/shownValues.ts'
import { wholeLines } from './wholeLines.ts'

const rests = new WeakMap<DeviceLine, string>()

/** An IOSiX device's text as it arrives, cut anywhere. An unfinished line waits for its rest, unless the connection ends. */
export function onDataProcess(line: DeviceLine, text: string): void {
  const hear = appState.adminMode ? inspectTruck : hearLines
  hear(line, linesOf(line, text, '\r\n'))
}

/** The same for the text of a PT30. */
export function onDataProcessPT(line: DeviceLine, text: string): void {
  const records = linesOf(line, text, '\r')
  if (!appState.adminMode) for (const record of records) hearRecord(line, record.trimStart())
}

function linesOf(line: DeviceLine, text: string, end: '\r\n' | '\r'): string[] {
  const { lines, rest } = wholeLines(rests.get(line) ?? '', text, end)
  rests.set(line, rest)
  return lines
}

/** Call it when a link opens. It may lead to another truck, so all that belongs to the last link is forgotten. */
export function beginDeviceRecords(): void {
  engineLink.broadcastMsgCnt = 0
  deviceTalk.iOSixDebugResponse = ''
  forgetToldVin()
  showNextValuesAtOnce()
  beginHistory()
  beginPT30()
}
