/*
 * Registers the English labels of the driver, company and terminal details under `details.` keys,
 * and exports what `addTexts` makes of them for the pages to use.
 */
import { addTexts } from '../../../i18n/text.ts'

export const text = addTexts({
  'details.companyName': 'Company Name',
  'details.firstName': 'Driver First Name',
  'details.lastName': 'Driver Last Name',
  'details.company': 'Company',
  'details.terminal': 'Terminal',
  'details.sameAsCompany': 'Terminal address same as company',
  'details.address': 'Address',
  'details.city': 'City',
  'details.state': 'State',
  'details.zip': 'Zip Code',
  'details.dotNumber': 'DOT Number',
  'details.license': 'Driver License',
  'details.licenseState': 'Driver License State',
})
