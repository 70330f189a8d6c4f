// Only the carrier may allow yard moves and personal use. Its safety official signs on the phone for each that is switched on.
import { allowPersonal, allowYardMove, isCanadian } from '../../../config/facts/ruleChoices.ts'
import { isConfigTrue, storeSettingsWith } from '../../../config/settings.ts'
import { showMessage, showToast } from '../../../core/screen/prompts/messages.ts'
import { askForOfficial, official } from '../../../editor/duty/official.ts'
import { eldEdit } from '../../../elog/events/eldEvents.ts'
import { lte } from '../../../records/carrier/lte.ts'

const YARD = 'Allow Yard Moves by a supervisory motor carrier official'
const PERSONAL = 'Allow Authorized Personal Use of CMV by a supervisory motor carrier official'

const US_RULE =
  'According to 49 CFR Appendix A to Subpart B of Part 395 - Functional Specifications for All Electronic Logging Devices (ELDs), "An ELD must allow a motor carrier to unilaterally configure the availability" of Yard Moves and Authorized Personal Use of CMV. Are you the Motor Carrier Safety Official?'
const CANADIAN_RULE =
  'According to Section 4.3.3.1.1 titled "Configuration of Available Categories Impacting Driving Time Recording" of the CCMTA/CCATM - Technical Standard for Electronic Logging Devices states, "An ELD must allow a motor carrier to unilaterally configure the availability" of Yard Moves and Authorized Personal Use of CMV. Are you the Motor Carrier Safety Official?'

/** False if nobody has signed for what the driver switched on. Then the switches go back. */
export async function saveSpecialMoves(): Promise<boolean> {
  const allowed = newlyAllowed()
  if (allowed.length === 0) return true
  if ((await isOfficialHere()) && (await allow(allowed))) return true
  showToast('Changes not saved', 'long', 'center')
  takeStoredMoves()
  return false
}

/** If the carrier sets the rules itself, nobody can allow more on the phone. */
async function isOfficialHere(): Promise<boolean> {
  if (!isConfigTrue('RULES_COMPANY_SET')) return askForOfficial(isCanadian() ? CANADIAN_RULE : US_RULE)
  await showMessage('Your carrier does not allow this. Only the office can change it.', 'NOT ALLOWED', 'Ok')
  return false
}

const newlyAllowed = () => [
  ...(lte.allowYard && !allowYardMove() ? [YARD] : []),
  ...(lte.allowPersonal && !allowPersonal() ? [PERSONAL] : []),
]

/** Stores the setting together with the signed event, so that neither exists without the other. */
async function allow(allowed: string[]): Promise<boolean> {
  const events = allowed.map((text) => eldEdit(text, { extramsg: official.base64Image }))
  const stored = await storeSettingsWith(events, movesOfProfile())
  return stored.ok
}

export const movesOfProfile = () => ({
  ALLOW_YARD: Number(lte.allowYard),
  ALLOW_PERSONAL: Number(lte.allowPersonal),
})

function takeStoredMoves(): void {
  Object.assign(lte, { allowYard: allowYardMove(), allowPersonal: allowPersonal() })
}

/** Takes back what was switched on without a signature. Switching off needs none. */
export function dropUnsignedMoves(): void {
  lte.allowYard &&= allowYardMove()
  lte.allowPersonal &&= allowPersonal()
}
