import { getCurrentCountry } from '../../config/facts/ruleChoices.ts'
import { getBobFromID } from '../../config/lookups/assets.ts'
import { CANADIAN_RULES } from '../../core/cycles.ts'
import { dateDiffInDays, todayMidnight } from '../../core/time/clock.ts'
import { getAuthority } from '../../elog/rows/authority.ts'
import { driversText } from '../../elog/rows/notes.ts'
import { eLogData, type LogItem } from '../../records/log/eLogData.ts'
import { routeData } from '../../records/route/routeData.ts'

/** The phone holds no summary of so old a log day. */
export const isPastEdit = (day = eLogData.currentLogDate) => dateDiffInDays(day, todayMidnight()) >= 15

/** A row's note as the driver's rules show it: each regulation's by itself, without the bars that mark it in the store. */
export const countryFilterNotes = ({ reason, violation }: Pick<LogItem, 'reason' | 'violation'>) =>
  (getCurrentCountry() === CANADIAN_RULES ? `${violation} ${driversText(reason)}` : reason)
    .replace(/\|([^|]*)\|\s*/g, '$1\n')
    .trim()

/** The truck runs without a trailer. */
export const isBobTail = (tractor = routeData.routeTractorID) => getBobFromID(tractor) === 1

export const isDayShortHaul16 = () =>
  eLogData.items.some(({ authority }) => getAuthority(authority).long16 === 'S')
