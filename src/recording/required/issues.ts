// The fields that an officer would miss in the record of a log day.

import { licenceParts } from '../../config/lookups/licence.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { VIN_LENGTH } from '../../core/text/validation.ts'
import type { InspectionIssue } from '../../records/log/missingData.ts'

export type RequiredData = {
  isLite: boolean
  /** Name, carrier and DOT number. Otherwise the carrier's office enters them. */
  areDetailsOwn: boolean
  isToday: boolean
  /** "Tractor", "Bus" or "Limo". */
  vehicle: string
  name: { first: string; last: string }
  companyName: string
  DOTNum: string
  /** As "D1234567 TX". */
  DriversLicense: string
  hasDriving: boolean
  /** One told by the engine, one entered by the driver. One of them is enough. */
  vins: string[]
  /** Undefined while the day has no summary. */
  manifest?: { hasTruck: boolean; lacksTrailer: boolean; documents: string }
}

export const MISSING_TRAILER = 'Missing Trailer Name'

const SMALLEST_DOT_NUMBER = 4

/** The carrier may send "null" where it knows nothing. */
export const isBlank = (text: string | null | undefined) =>
  !text || text.toUpperCase() === 'NULL' || text === 'undefined'

export function issuesOf(data: RequiredData): InspectionIssue[] {
  const { isLite, areDetailsOwn, vehicle, name, hasDriving } = data
  const manifest = hasDriving ? data.manifest : undefined
  const { number: licence, state } = licenceParts(cleanReason(data.DriversLicense))
  const todaysPage = isLite ? 'routedetails-lite' : 'routedetails'
  const daysPage = data.isToday ? todaysPage : 'manifestupdate'

  const ofProfile = (title: string, msg: string, advice: string): InspectionIssue =>
    areDetailsOwn ? { title, msg, advice, fixPage: 'quicksetup' } : { title, msg }
  const ofName = (part: 'First' | 'Last') =>
    ofProfile(
      `Missing Driver ${part} Name`,
      `Driver ${part} name must be at least 2 characters.`,
      'Go to the Quick Setup enter your name.',
    )
  const ofLicence = (field: string, msg: string): InspectionIssue => ({
    ...ofProfile(`Missing ${field}`, msg, `Go to the Quick Setup and enter your ${field}.`),
    fixPage: 'quicksetup',
  })

  const issues: (InspectionIssue | false | undefined)[] = [
    name.first.length < 2 && ofName('First'),
    name.last.length < 2 && ofName('Last'),
    Number(data.DOTNum) < SMALLEST_DOT_NUMBER &&
      ofProfile(
        'Invalid DOT Number',
        'You have a missing or invald DOT Number.',
        'Go to the Quick Setup enter your DOT Number.',
      ),
    hasDriving &&
      data.vins.every((vin) => vin.length < VIN_LENGTH) && {
        title: 'Missing VIN',
        msg: `Your VIN could not be identified. This is required for all FMCSA compliant reports. Your ${vehicle} may not be providing it. Go to the Manifest page and Enter your VIN.`,
        fixPage: todaysPage,
      },
    manifest?.lacksTrailer && {
      title: MISSING_TRAILER,
      msg: 'You do not have a name assigned for your trailer. Go to the Manifest page and Enter your trailer name. If you do not have a trailer you can ignore this warning.',
      fixPage: daysPage,
    },
    manifest &&
      isBlank(manifest.documents) && {
        title: 'Missing Manifest Documents',
        msg: 'You are missing manifest documents for today. Go to the Manifest page and Enter your Documents',
        fixPage: daysPage,
      },
    data.companyName.length < 4 &&
      ofProfile(
        'Missing Carrier Name',
        'You must enter your Carrier Name',
        'Go to the Quick Setup enter your carrier.',
      ),
    manifest?.hasTruck === false && {
      title: `Missing ${vehicle} ID`,
      msg: `No ${vehicle} has been assigned. Go to the Manifest and select your ${vehicle}`,
      fixPage: daysPage,
    },
    !licence && ofLicence("Driver's License", 'Drivers License has not been provided.'),
    state.length !== 2 &&
      ofLicence("Driver's License State/Province", "Driver's License State/Province has not been provided."),
  ]
  return issues.filter((issue) => !!issue)
}
