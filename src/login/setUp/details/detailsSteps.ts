import { areDetailsOwn, isFleet } from '../../../config/facts/appFacts.ts'
import { build } from '../../../core/build.ts'
import type { SetUpStep } from '../setUpStep.ts'
import { saveTerminalAndCompany, terminalSameAsCompany } from './addresses.ts'
import { saveDriverLicense, saveQSNames } from './entries.ts'

export const detailsSteps: SetUpStep[] = [
  { page: 'qs_name', title: 'Account Details', isOffered: areDetailsOwn, leave: saveQSNames },
  {
    page: 'qs_address',
    title: 'Address Information',
    isOffered: () => areDetailsOwn() && (build.liteVer === 1 || !isFleet()),
    leave: saveTerminalAndCompany,
    closed: terminalSameAsCompany,
  },
  {
    page: 'qs_dotnumber',
    title: 'DOT Number/Driver License',
    isOffered: areDetailsOwn,
    leave: saveDriverLicense,
  },
]
