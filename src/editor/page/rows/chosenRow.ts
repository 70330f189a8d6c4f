import { watch } from 'vue'
import { record } from '../../../core/record.ts'
import type { Stop } from '../../../platform/stop.ts'
import { duty } from '../../../records/log/duty.ts'
import { eLogData, type LogItem } from '../../../records/log/eLogData.ts'

/** Start of the row that the driver has tapped. Undefined before: then the day's last row is selected. */
const chosen = record(() => ({ startTime: undefined as number | undefined }))

const NONE = -1

export const currentSelectedDuty = (): LogItem | undefined =>
  chosen.startTime === undefined
    ? eLogData.items.at(-1)
    : eLogData.items.find(({ startTime }) => startTime === chosen.startTime)

/** Selects a row. A tap on the selected one deselects it. */
export function selectCurrentDutyRecord(item: LogItem): void {
  chosen.startTime = currentSelectedDuty() === item ? NONE : item.startTime
}

export const followNewRows = (): Stop =>
  watch(
    () => [eLogData.currentLogDate, duty.currentDuty],
    () => {
      chosen.startTime = undefined
    },
  )
