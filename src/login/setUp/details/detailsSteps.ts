/*
 * Describes the steps of the set-up in which the driver enters his name, the addresses and his
 * license. When he leaves a step, its save function runs, and an answer of false keeps him there.
 * The summaries are functions, so they show the entries as they are when called.
 */
import { isFleet } from '../../../config/facts/appFacts.ts'
import { build } from '../../../core/build.ts'
import { lte } from '../../../records/carrier/lte.ts'
import { quickSetup } from '../quickSetup.ts'
import type { SetUpStep } from '../setUpStep.ts'
import { saveTerminalAndCompany, terminalSameAsCompany } from './addresses.ts'
import { saveDriverLicense, saveNames } from './entries.ts'

/** In these editions no office keeps the details of driver and carrier: the driver enters them. */
const areDriversOwn = () => build.liteVer === 1 || build.server40 === 1

export const detailsSteps: SetUpStep[] = [
  {
    page: 'qs_name',
    title: 'Account Details',
    shows: () => `${quickSetup.firstName} ${quickSetup.lastName}`,
    isOffered: areDriversOwn,
    leave: saveNames,
  },
  {
    page: 'qs_address',
    title: 'Address Information',
    shows: () => [lte.companyCity, lte.companyState].filter(Boolean).join(', '),
    // The address has a narrower rule than its neighbours: with liteVer 1 it is offered even to a
    // fleet, with server40 alone only to a carrier that is none.
    isOffered: () => areDriversOwn() && (build.liteVer === 1 || !isFleet()),
    leave: saveTerminalAndCompany,
    closed: terminalSameAsCompany,
  },
  {
    page: 'qs_dotnumber',
    title: 'DOT Number/Driver License',
    // Empty parts are dropped with their separator: "7" and "D12" give "7 / D12", "7" alone gives
    // "7".
    shows: () => [lte.dotNumber, quickSetup.driverLicense].filter(Boolean).join(' / '),
    isOffered: areDriversOwn,
    leave: saveDriverLicense,
  },
]
