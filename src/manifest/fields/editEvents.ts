import { noneStr } from '../../core/text/texts.ts'
import { formatDate } from '../../core/time/dateTexts.ts'

/** What the office calls the fields of a manifest. "#" is the kind of vehicle: Tractor, Bus or Limo. */
const LABELS = {
  truck: '# ID',
  document: 'Manifest document',
  truckLicense: '# license',
  trailerLicense: 'Trailer license',
  driverEnteredVin: 'Driver Entered Vin',
  trailerVin: 'Trailer VIN',
  coDriver: 'Co-Driver',
  truckNumber: '# Number',
  trailerNumber: 'Trailer Number',
  trailer: 'Trailer name',
  startOdometer: 'Start daily Odometer',
  endOdometer: 'End daily Odometer',
}

/** The manifest's fields, with the texts that the driver reads. A page leaves out fields that it doesn't show. */
export type Entries = Partial<Record<keyof typeof LABELS, string | number>>

/**
 * For the office, a text for each field that the driver changed: "Manifest document changed from NONE to BOL 9 for ...".
 */
export function editEvents(before: Entries, after: Entries, day: number, vehicle: string): string[] {
  const fields = Object.keys(LABELS) as (keyof Entries)[]
  return fields
    .filter((field) => before[field] !== after[field])
    .map((field) => {
      const label = LABELS[field].replace('#', vehicle)
      return `${label} changed from ${named(before[field])} to ${named(after[field])} for ${formatDate(day, 'MM/DD/YYYY')}`
    })
}

const named = (value: string | number = '') => noneStr(value === 0 || value === 'null' ? '' : String(value))
