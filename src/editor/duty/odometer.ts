/*
 * Opens the panel for correcting a duty's odometer, unless `mustWait` forbids it. The shown day
 * goes along, since the row is later found by day, start and status.
 */
import { currentLogDate } from '../../elog/day/shownDay.ts'
import { mustWait } from '../../engine/motion/motionGate.ts'
import type { LogItem } from '../../records/log/eLogData.ts'
import { showPanel } from '../panels.ts'
import DutyOdometer from './DutyOdometer.vue'

export async function editDutyOdometer(row: LogItem): Promise<void> {
  if (mustWait()) return
  const { startTime, status, odometer, assetid } = row
  const duty = { day: currentLogDate(), startTime, status, odometer, assetid: assetid ?? 0 }
  await showPanel({ view: DutyOdometer, props: { duty } })
}
