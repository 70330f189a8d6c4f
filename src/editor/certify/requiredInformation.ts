/*
 * Holds the state and the actions of the form for what a day lacks. `wanted` decides what is
 * checked and what is stored. Saving goes through the violations, then the document's length; the
 * first failure shows a message and leaves the panel open. After that the panel closes, the values
 * are stored, and `completed` lets the caller carry on.
 */
import { reactive } from 'vue'
import { getAssetLPFromID } from '../../config/lookups/assets.ts'
import { showMessage } from '../../core/screen/prompts/messages.ts'
import { cleanReason } from '../../core/text/texts.ts'
import { isShownViolation } from '../../hos/exemptions/exemptions.ts'
import { text } from '../../i18n/text.ts'
import { pickTruck } from '../../manifest/fields/pickers.ts'
import { typedFromDash } from '../../papers/odometers/odometerScales.ts'
import { certification } from '../../records/log/certification.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import type { Papers } from '../../records/route/papers.ts'
import { getAssetList } from '../../server/lists/companyLists.ts'
import { closePanel } from '../panels.ts'
import { completeVehicle, vehicleOf } from './dayVehicle.ts'

export type Wanted = {
  odometer?: boolean
  truck?: boolean
  document?: boolean
  /** The day has violations: the driver confirms that he has reviewed them. */
  review?: boolean
  /**
   * Called after the values are stored, and not if a check has stopped the saving.
   */
  completed?: () => void
}

export function openRequiredInformation(day: number, wanted: Wanted) {
  const { truck, document } = vehicleOf(day)
  // Truck and document start with what the day has. The odometer starts empty, so that an old
  // value isn't taken for one the driver has read.
  const entered = reactive({ odometer: '' as number | '', truck, document, violationsReviewed: false })
  void getAssetList()

  // A function, so that each call looks at the present violations. Those that `isShownViolation`
  // rejects don't ask for a review.
  const violationsFound = () => wanted.review === true && eLogData.violations.some(isShownViolation)

  async function chooseTruck(): Promise<void> {
    // Leaving the picker without a choice keeps the truck as it was.
    entered.truck = (await pickTruck(entered.truck)) ?? entered.truck
  }

  async function saveCertifyRequirement(): Promise<void> {
    const { ShippingDocMinLen } = certification
    if (violationsFound() && !entered.violationsReviewed) {
      const message = 'You have violations. Please confirm that you have reviewed them.'
      return showMessage(message, 'VIOLATOIN REVIEW', 'Close')
    }
    if (wanted.document && entered.document.trim().length < ShippingDocMinLen) {
      const message = text('The Manifest Document ID must be at least {0} characters.', ShippingDocMinLen)
      return showMessage(message, 'INCOMPLETE MANIFEST ID', 'Close')
    }
    await closePanel()
    // Awaited before `completed`: a new certifying run reads the day's vehicle again, and would
    // otherwise find the old values and ask once more.
    await completeVehicle(day, changes())
    wanted.completed?.()
  }

  /** 0 means none. An empty field needs its own case: converted like a typed one, it would become the engine's value for a dashboard at 0. */
  const odometer = () => (entered.odometer === '' ? 0 : typedFromDash(entered.odometer, entered.truck))

  // A field that wasn't wanted leaves no key behind, since spreading false or undefined adds
  // nothing. So a value that was merely shown isn't sent as if the driver had entered it.
  const changes = (): Partial<Papers> => ({
    ...(wanted.odometer && { lastMiles: odometer() }),
    ...(wanted.truck && { truck: entered.truck, truckLicense: getAssetLPFromID(entered.truck) }),
    ...(wanted.document && { document: cleanReason(entered.document) }),
  })

  return { entered, violationsFound, chooseTruck, saveCertifyRequirement }
}
