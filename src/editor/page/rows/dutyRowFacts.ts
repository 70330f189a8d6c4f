import { getCurrentEngineConnection, NO_DEVICE } from '../../../config/facts/engineDevice.ts'
import { getOilWaitTimeException } from '../../../config/facts/ruleChoices.ts'
import { configNumber } from '../../../config/settings.ts'
import { build } from '../../../core/build.ts'
import { elapsedText } from '../../../core/screen/elapsed.ts'
import { timeInLog } from '../../../core/time/dateTexts.ts'
import { isDateAOBRD } from '../../../elog/aobrd.ts'
import { driversText } from '../../../elog/rows/notes.ts'
import { text } from '../../../i18n/text.ts'
import { lte } from '../../../records/carrier/lte.ts'
import { eLogData, type InspectionItem, type LogItem } from '../../../records/log/eLogData.ts'
import {
  BREAK_ON_DUTY,
  BY_DRIVER,
  BY_OFFICE,
  DRIVING,
  INSPECTIONS,
  ON_DUTY,
  PERSONAL_CONVEYANCE,
  RECORDED,
  WAITED_AT_WELL,
  YARD_MOVE,
} from '../../../records/log/elogRow.ts'
import { isPastEdit } from '../days/steps.ts'

const isAOBRD = () => isDateAOBRD(eLogData.currentLogDate)
const isOpen = () => !eLogData.logIsSigned
/** The carrier wants rows that the driver entered by hand to be marked with an "M". */
const showM = () => configNumber('HIDE_M') === 0

const MOVES: Record<number, string> = { [YARD_MOVE]: 'Yard', [PERSONAL_CONVEYANCE]: 'Personal' }

/** Marks beside a row's duty: who entered it, what it counts as, and the name of a special move. */
export function dutyMarks({ eventstatus, waitTime, restBreakOnDuty, moveType }: LogItem): string[] {
  const showsOrigin = !(build.vexaeld && isAOBRD())
  return [
    showsOrigin && eventstatus === BY_DRIVER && showM() && text('M: by hand'),
    showsOrigin && eventstatus === BY_OFFICE && text('O: by the office'),
    waitTime === WAITED_AT_WELL && getOilWaitTimeException() && 'Waiting',
    restBreakOnDuty === BREAK_ON_DUTY && 'Rest',
    moveType !== 0 && text(MOVES[moveType]),
  ].filter((mark) => typeof mark === 'string')
}

export const mayEditOdometer = () =>
  isOpen() && !lte.enterOdometerAOBRD && (isAOBRD() || getCurrentEngineConnection() === NO_DEVICE)

/** Under the older rule for recorders, all driving can be edited. Otherwise only what somebody entered, if its "M" is shown. */
export const mayEditDuty = ({ status, eventstatus }: LogItem) =>
  isOpen() && (isAOBRD() || status !== DRIVING || (eventstatus !== RECORDED && showM()))

export const mayNote = isOpen
export const lacksNote = ({ moveType, reason }: LogItem) =>
  isOpen() && moveType !== 0 && driversText(reason) === ''

export const mayInspect = ({ status }: LogItem) => isOpen() && !isPastEdit() && status === ON_DUTY

export const timeText = ({ startTime, endTime }: LogItem) =>
  [timeInLog(startTime), elapsedText(startTime, endTime)].join(' | ')

export const placeText = ({ city, state, cityDist }: LogItem) =>
  isAOBRD() || !cityDist ? [city, state].filter(Boolean).join(', ') : cityDist

/** The inspections that were made during a duty. */
export const inspectionsIn = ({ startTime, endTime }: LogItem): InspectionItem[] =>
  eLogData.elogInspItems.filter(
    (item) => startTime <= item.startTime && item.startTime < endTime && INSPECTIONS.includes(item.status),
  )
