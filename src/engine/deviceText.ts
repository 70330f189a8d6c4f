import { notBuilt } from '../core/notBuilt.ts'
import type { DeviceLine } from './deviceLine.ts'

/** Text of an IOSiX device, in order and cut anywhere. The rest of a line waits with its connection and ends with it. */
export function onDataProcess(_line: DeviceLine, _text: string): void {
  notBuilt('onDataProcess')
}

/** The same of a PT30. */
export function onDataProcessPT(_line: DeviceLine, _text: string): void {
  notBuilt('onDataProcessPT')
}

/** A link opens: `okToPullHistory`, `broadcastMsgCnt`, the debug text and what the last one left of requests, marks and throttles is forgotten. */
export function beginDeviceRecords(): void {
  notBuilt('beginDeviceRecords')
}
