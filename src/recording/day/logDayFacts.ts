import { getCurrentCountry } from '../../config/facts/ruleChoices.ts'
import { getBobFromID } from '../../config/lookups/assets.ts'
import { CANADIAN_RULES } from '../../core/cycles.ts'
import { dateDiffInDays, todayMidnight } from '../../core/time/clock.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { driversText } from '../../elog/rows/notes.ts'
import { eLogData, type LogItem } from '../../records/log/eLogData.ts'
import { SIXTEEN_HOUR_DAY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'

/** Whether the log day is so old that the phone has no summary of it. */
export const isPastEdit = (day = eLogData.currentLogDate) => dateDiffInDays(day, todayMidnight()) >= 15

/** A row's notes for the screen: a line for each regulation, without the bars that enclose it in the database. */
export const countryFilterNotes = ({ reason, violation }: Pick<LogItem, 'reason' | 'violation'>) =>
  (getCurrentCountry() === CANADIAN_RULES ? `${violation} ${driversText(reason)}` : reason)
    .replace(/\|([^|]*)\|\s*/g, '$1\n')
    .trim()

/** The truck runs without a trailer. */
export const isBobTail = (tractor = routeData.routeTractorID) => getBobFromID(tractor) === 1

export const isDayShortHaul16 = () =>
  eLogData.items.some(({ authority }) => getAuthority(authority).long16 === SIXTEEN_HOUR_DAY)
