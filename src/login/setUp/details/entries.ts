// What the log needs to know of the driver and his carrier.
import { showMessage } from '../../../core/screen/prompts/messages.ts'
import { lte } from '../../../records/carrier/lte.ts'
import { quickSetup } from '../quickSetup.ts'

type Refusal = { when: boolean; title: string; message: string }

const nameRefusals = (): Refusal[] =>
  [
    { name: 'Your Company Name', entry: lte.companyName, shortest: 4 },
    { name: 'The Driver First Name', entry: quickSetup.firstName, shortest: 2 },
    { name: 'The Driver Last Name', entry: quickSetup.lastName, shortest: 2 },
  ].map(({ name, entry, shortest }) => ({
    when: entry.length < shortest,
    title: 'INVALID NAMES',
    message: `${name} is required for HOS Logs and must be at leaset ${shortest} characters.`,
  }))

const licenseRefusals = (): Refusal[] => [
  { when: !lte.dotNumber, title: 'MISSING DOT NUMBER', message: 'Your must enter a DOT Number.' },
  {
    when: !quickSetup.driverLicense,
    title: 'MISSING DRIVER LICENSE',
    message: 'Your must enter a driver license.',
  },
  {
    when: quickSetup.driverLicenseState.length !== 2,
    title: 'INVALID DRIVER LICENSE STATE',
    message: 'Your driver license state must be 2 characters.',
  },
]

export const saveQSNames = () => passes(nameRefusals())
export const saveDriverLicense = () => passes(licenseRefusals())

/** False once the driver has read what is missing first. */
async function passes(refusals: Refusal[]): Promise<boolean> {
  const first = refusals.find(({ when }) => when)
  if (first) await showMessage(first.message, first.title, 'Close')
  return !first
}
