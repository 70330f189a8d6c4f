/*
 * Lines up the steps of the set-up and picks those that suit one driver. `STEPS` joins steps
 * written here with imported ones, and its order is that of the walk. `offeredSteps` filters
 * without reordering, so guided walk and list agree in sequence, though not always in content. The
 * steps read settings, `lte` and `quickSetup` when they are asked, so a change after loading still
 * counts.
 */
import { isFleet } from '../../config/facts/appFacts.ts'
import { NO_DEVICE } from '../../config/facts/engineDevice.ts'
import { licenceParts } from '../../config/lookups/licence.ts'
import { isConfigTrue } from '../../config/settings.ts'
import { areDetailsDriversOwn, build } from '../../core/build.ts'
import { text } from '../../i18n/text.ts'
import { helpToJoinDeviceWifi } from '../../link_wifi_ble/wifi/setUpHelp.ts'
import { lte } from '../../records/carrier/lte.ts'
import { languageStep, passwordStep } from './account/accountSteps.ts'
import { saveTerminalAndCompany, terminalSameAsCompany } from './details/addresses.ts'
import { saveDriverLicense, saveNames } from './details/entries.ts'
import { deviceStep, leavePluginSetup } from './device/connection.ts'
import { FAMILIES } from './device/families.ts'
import { lookAround } from './device/pairing.ts'
import { saveSpecialMoves } from './moves/specialMoves.ts'
import { optionSteps } from './options/optionSteps.ts'
import { quickSetup } from './quickSetup.ts'
import { rulesSteps } from './rules/rulesSteps.ts'
import type { SetUpStep } from './setUpStep.ts'

/** In the order in which a new driver is led through them. */
export const STEPS: SetUpStep[] = [
  languageStep,
  {
    page: 'qs_name',
    title: 'Account Details',
    shows: () => `${quickSetup.firstName} ${quickSetup.lastName}`,
    isOffered: areDetailsDriversOwn,
    leave: saveNames,
  },
  {
    page: 'qs_address',
    title: 'Address Information',
    shows: () => [lte.companyCity, lte.companyState].filter(Boolean).join(', '),
    // A fleet's driver sees the address only if `liteVer` is 1, even where he keeps his own
    // details.
    isOffered: () => areDetailsDriversOwn() && (build.liteVer === 1 || !isFleet()),
    leave: saveTerminalAndCompany,
    closed: terminalSameAsCompany,
  },
  {
    page: 'qs_dotnumber',
    title: 'DOT Number/Driver License',
    shows: () => [lte.dotNumber, quickSetup.driverLicense].filter(Boolean).join(' / '),
    isOffered: areDetailsDriversOwn,
    leave: saveDriverLicense,
  },
  {
    page: 'qs_engine',
    title: 'Engine Connection',
    shows() {
      const { selectedPlugin } = quickSetup
      // `NO_DEVICE` is passed over even if a family bears it, so it reads "None", just like a
      // plugin that no family matches.
      const chosen = FAMILIES.find(({ family }) => family === selectedPlugin && family !== NO_DEVICE)
      return text(chosen?.name ?? 'None')
    },
    enter() {
      // Cleared before the search starts, so that a device picked on an earlier visit doesn't
      // count as the present choice.
      deviceStep.deviceID = ''
      lookAround()
    },
    // `void` turns the promise into undefined, which isn't false: the step closes without waiting
    // for the help.
    leave: () => void helpToJoinDeviceWifi(),
    closed: leavePluginSetup,
  },
  ...rulesSteps,
  {
    page: 'qs_special_moves',
    title: 'Special Movement',
    shows() {
      // A move that isn't allowed leaves a falsy entry. Without the filter it would show up
      // between the commas.
      const allowed = [lte.allowYard && text('Yard'), lte.allowPersonal && text('Personal')].filter(Boolean)
      return allowed.join(', ') || text('None')
    },
    isOffered: () => !isFleet(),
    leave: saveSpecialMoves,
  },
  ...optionSteps,
  passwordStep,
]

/** A new driver isn't led to the rules if the carrier sets them. Some editions still show them in the list. */
const isLedTo = ({ page }: SetUpStep) => page !== 'qs_regulation' || !isConfigTrue('RULES_COMPANY_SET')

/** The licence's step is offered while the licence is missing, also if the office keeps the other details: the page of missing information leads here. */
function lacksLicence({ page }: SetUpStep): boolean {
  // Both parts are needed: a number without its state still counts as missing.
  const { number, state } = licenceParts(lte.driverLicense)
  return page === 'qs_dotnumber' && !(number && state)
}

export const offeredSteps = (isGuided: boolean): SetUpStep[] =>
  STEPS.filter((step) => {
    const isOffered = step.isOffered?.() ?? true
    // With `drav` 1 and rules set by the carrier, the rules page is in the list but not in the
    // guided walk. A missing licence adds its step to the list only.
    return isGuided ? isOffered && isLedTo(step) : isOffered || lacksLicence(step)
  })
