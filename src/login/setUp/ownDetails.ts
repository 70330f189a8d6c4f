// The driver's name and licence: one text each in his profile, several fields on the page.
import { getDriverFirstLastName } from '../../config/lookups/driverName.ts'
import { licenceParts } from '../../config/lookups/licence.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import { quickSetup } from './quickSetup.ts'

export function ownDetails() {
  const { first, last } = getDriverFirstLastName()
  const { number, state } = licenceParts(lte.driverLicense)
  return {
    firstName: cleanReason(first).trim(),
    lastName: cleanReason(last).trim(),
    driverLicense: cleanReason(number),
    driverLicenseState: cleanReason(state),
  }
}

/** Takes only changed fields into the profile: "van der Berg, Jan", put together again from its parts, may come out otherwise. */
export function takeOwnDetails(): void {
  const was = ownDetails()
  const { driverLicense, driverLicenseState } = quickSetup
  const [firstName, lastName] = [quickSetup.firstName.trim(), quickSetup.lastName.trim()]
  const isRenamed = firstName !== was.firstName || lastName !== was.lastName
  if (isRenamed && firstName && lastName) lte.driverName = cleanReason(`${firstName} ${lastName}`)

  const isNewLicence = driverLicense !== was.driverLicense || driverLicenseState !== was.driverLicenseState
  // An officer's computer reads the number up to the first blank.
  const number = cleanReason(driverLicense).replaceAll(' ', '')
  if (isNewLicence && number) lte.driverLicense = `${number} ${cleanReason(driverLicenseState)}`.trim()
  carrier.DriversLicense = cleanReason(lte.driverLicense)
}
