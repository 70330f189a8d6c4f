// The driver's name and licence, as their fields show them and as his profile keeps them.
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

/** Only what he has changed: a name that is put together from its parts may not be the one that his carrier wrote. */
export function takeOwnDetails(): void {
  const was = ownDetails()
  const { driverLicense, driverLicenseState } = quickSetup
  const [firstName, lastName] = [quickSetup.firstName.trim(), quickSetup.lastName.trim()]
  const isRenamed = firstName !== was.firstName || lastName !== was.lastName
  if (isRenamed && firstName && lastName) lte.driverName = cleanReason(`${firstName} ${lastName}`)

  const isNewLicence = driverLicense !== was.driverLicense || driverLicenseState !== was.driverLicenseState
  // A blank ends the number for an officer's computer.
  const number = cleanReason(driverLicense).replaceAll(' ', '')
  if (isNewLicence && number) lte.driverLicense = `${number} ${cleanReason(driverLicenseState)}`.trim()
  carrier.DriversLicense = cleanReason(lte.driverLicense)
}
