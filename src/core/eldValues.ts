import { md5 } from 'hash-wasm'
import { build } from './build.ts'
import { formatDate } from './time/dateTexts.ts'

/** Shifts a byte left by 3 bits; those that fall out come back on the right: 128 becomes 4. The ELD file's check values need it. */
export const circularLeftShift3 = (value: number) => ((value & 31) << 3) + ((value & 224) >> 5)

/** The identifier of a log in the ELD file. */
export const logGuid = async (logId: string | number) =>
  (await md5(`${logId}${build.productCode}`)).toUpperCase()

/** HHMMSS of the home terminal's clock. */
export const convertToEventTime = (time: number | string) =>
  formatDate(Number(time), 'HH:mm:ss').replaceAll(':', '')
