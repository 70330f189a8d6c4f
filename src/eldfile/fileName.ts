import { convertToEventDate } from './lines/fields.ts'
import { plainText } from './lines/plainText.ts'
import type { EldFileData } from './load/load.ts'
import { splitName } from './segments/names.ts'

/** The law prescribes this form: last name, end and digit sum of the licence's number, day, and nine free characters. */
export function fileNameOf({ driver, companyId, personId }: EldFileData, now: number): string {
  // A slash in the driver's name would lead to another folder.
  const last = splitName(driver.name)
    .last.slice(0, 5)
    .replace(/[^A-Za-z0-9 ()-]/g, '_')
  const digits = plainText(driver.license).replace(/\D/g, '')
  const sum = [...digits].reduce((total, digit) => total + Number(digit), 0)
  return [
    last.padEnd(5, '_'),
    digits.length < 2 ? 'xx' : digits.slice(-2),
    String(sum % 100).padStart(2, '0'),
    convertToEventDate(now),
    '-',
    `C${companyId}D${personId}`.slice(0, 9).padEnd(9, '0'),
    '.txt',
  ].join('')
}
