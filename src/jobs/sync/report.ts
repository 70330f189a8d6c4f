import { getVehicleType } from '../../config/facts/ruleChoices.ts'
import { getAssetNameFromID } from '../../config/lookups/assets.ts'
import { MANIFEST_EDIT, saveEldEdits } from '../../elog/events/eldEvents.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import { pairingReport } from '../../records/engine/pairingReport.ts'

/** What the phone reports once, with the next job list. */
export type Report = {
  fobIDAssign: string
  fobIDTruck: number
  debugText: string
  /** 0 while the driver hasn't rated a service. */
  ratingID: number
  rating: string
}

export function presentReport(): Report {
  const { ratingScheduleID, ratingResponse } = officeMessages
  const isRated = ratingScheduleID > 0 && ratingResponse !== ''
  return {
    fobIDAssign: pairingReport.fobIDAssign,
    fobIDTruck: pairingReport.fobIDTruck,
    debugText: deviceTalk.iOSixDebugResponse,
    ratingID: isRated ? ratingScheduleID : 0,
    rating: isRated ? ratingResponse : '',
  }
}

/** The carrier has this report. What has been added since goes with the next one. */
export function forgetReport({ debugText, ratingID, rating, ...pairing }: Report): void {
  if (deviceTalk.iOSixDebugResponse.startsWith(debugText))
    deviceTalk.iOSixDebugResponse = deviceTalk.iOSixDebugResponse.slice(debugText.length)

  const { ratingScheduleID, ratingResponse } = officeMessages
  if (ratingID && ratingScheduleID === ratingID && ratingResponse === rating)
    Object.assign(officeMessages, { ratingScheduleID: -1, ratingResponse: '' })

  forgetPairing(pairing)
}

function forgetPairing(reported: Pick<Report, 'fobIDAssign' | 'fobIDTruck'>): void {
  const { fobIDAssign, fobIDTruck } = pairingReport
  // Two answers may confirm the same report.
  if (reported.fobIDAssign === '' || fobIDAssign === '') return
  void saveEldEdits(pairingNote(reported), { type: MANIFEST_EDIT })
  if (fobIDAssign === reported.fobIDAssign && fobIDTruck === reported.fobIDTruck)
    Object.assign(pairingReport, { fobIDAssign: '', fobIDTruck: 0 })
}

function pairingNote({ fobIDAssign, fobIDTruck }: Pick<Report, 'fobIDAssign' | 'fobIDTruck'>): string {
  const truck = getAssetNameFromID(fobIDTruck)
  return fobIDAssign === '-1'
    ? `Plugin has been unpaired for ${truck}`
    : `Plugin (${fobIDAssign}) was detected in this ${getVehicleType()} and has been paired to ${truck}`
}
