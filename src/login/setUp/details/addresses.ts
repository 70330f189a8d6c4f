import { confirmMessage } from '../../../core/screen/prompts/messages.ts'
import { isEmpty } from '../../../core/text/texts.ts'
import { AUDIT_NOTE, saveEldEdits } from '../../../elog/events/eldEvents.ts'
import { getMapCoordinates } from '../../../places/mapVendor.ts'
import { lte } from '../../../records/carrier/lte.ts'
import { quickSetup } from '../quickSetup.ts'

const companyAddress = () => [lte.companyAddress, lte.companyCity, lte.companyState, lte.companyZip]
const terminalAddress = () => [lte.terminalAddress, lte.terminalCity, lte.terminalState, lte.terminalZip]

export function terminalSameAsCompany(): void {
  if (!lte.sameAsCompany) return
  const [terminalAddress, terminalCity, terminalState, terminalZip] = companyAddress()
  Object.assign(lte, { terminalAddress, terminalCity, terminalState, terminalZip })
}

/** False if the driver wants to fill in what is missing: then he stays on the step. */
export async function saveTerminalAndCompany(): Promise<boolean> {
  terminalSameAsCompany()
  if ([...companyAddress(), ...terminalAddress()].some(isEmpty)) return skipsAddress()
  if (hasMoved()) void locateCompany()
  return true
}

async function skipsAddress(): Promise<boolean> {
  const question =
    'The Address for the Company and Terminal are required for HOS Logs. Are you sure you want to skip entering it right now?'
  if ((await confirmMessage(question, 'MISSING ADDRESS', ['Yes', 'No'])) !== 1) return false
  void saveEldEdits('User skipped entering the Company and Terminal in Quick Setup', { type: AUDIT_NOTE })
  return true
}

function hasMoved(): boolean {
  const { currentCompanyAddress, currentCompanyCity, currentCompanyState, currentCompanyZip } = quickSetup
  const before = [currentCompanyAddress, currentCompanyCity, currentCompanyState, currentCompanyZip]
  return companyAddress().join() !== before.join()
}

async function locateCompany(): Promise<void> {
  const address = companyAddress().join()
  const place = await getMapCoordinates(address)
  // While the place was looked up, the driver may have changed the address, or another one may have signed in.
  if (!place || companyAddress().join() !== address) return
  Object.assign(lte, { companyLat: place.lat, companyLon: place.lon })
  // An open set-up sends the profile anyway when it ends.
  if (!lte.quickSetupInProcess) lte.changes = 1
}
