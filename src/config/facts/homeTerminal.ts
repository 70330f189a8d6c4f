/*
 * Turns the `HOME_TIMEZONE` setting into its abbreviation, or 'None' without one.
 */
import { timeZoneOf } from '../../records/app/timezoneList.ts'
import { configNumber } from '../settings.ts'

export const getTimeZoneShortName = () => timeZoneOf(configNumber('HOME_TIMEZONE'))?.abbrevname ?? 'None'
