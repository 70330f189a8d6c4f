// Checks the driver's name, licence and carrier, which the log needs.
import { record } from '../../../core/record.ts'
import { showMessage } from '../../../core/screen/prompts/messages.ts'
import { text } from '../../../i18n/text.ts'
import { lte } from '../../../records/carrier/lte.ts'
import { quickSetup } from '../quickSetup.ts'

type Field = 'companyName' | 'firstName' | 'lastName' | 'dotNumber' | 'driverLicense' | 'driverLicenseState'
type Refusal = { field: Field; when: boolean; title: string; message: string }

const nameRefusals = (): Refusal[] =>
  [
    { field: 'companyName' as const, name: 'Your Company Name', entry: lte.companyName, shortest: 4 },
    { field: 'firstName' as const, name: 'The Driver First Name', entry: quickSetup.firstName, shortest: 2 },
    { field: 'lastName' as const, name: 'The Driver Last Name', entry: quickSetup.lastName, shortest: 2 },
  ].map(({ field, name, entry, shortest }) => ({
    field,
    when: entry.length < shortest,
    title: 'INVALID NAMES',
    message: text('{0} is required for HOS Logs and must be at leaset {1} characters.', text(name), shortest),
  }))

const licenseRefusals = (): Refusal[] => [
  {
    field: 'dotNumber',
    when: !lte.dotNumber,
    title: 'MISSING DOT NUMBER',
    message: 'Your must enter a DOT Number.',
  },
  {
    field: 'driverLicense',
    when: !quickSetup.driverLicense,
    title: 'MISSING DRIVER LICENSE',
    message: 'Your must enter a driver license.',
  },
  {
    field: 'driverLicenseState',
    when: quickSetup.driverLicenseState.length !== 2,
    title: 'INVALID DRIVER LICENSE STATE',
    message: 'Your driver license state must be 2 characters.',
  },
]

export const saveNames = () => passes(nameRefusals())
export const saveDriverLicense = () => passes(licenseRefusals())

const state = record(() => ({ isRefused: false }))

/** The field's error. Shown only after the driver has tried to go on. */
export const errorAt = (field: Field) =>
  state.isRefused
    ? [...nameRefusals(), ...licenseRefusals()].find((refusal) => refusal.when && refusal.field === field)
        ?.message
    : undefined

/** False while a field is refused. A driver who leaves a single step can't be held on it: he reads the refusal as a message. */
async function passes(refusals: Refusal[]): Promise<boolean> {
  const first = refusals.find(({ when }) => when)
  state.isRefused = first !== undefined && quickSetup.isGuided
  if (first && !quickSetup.isGuided) await showMessage(first.message, first.title, 'Close')
  return !first
}
