// A new pairing of truck and engine device, which the server must hear of. Written by engine/ and login/. jobs/ sends and clears it.
import { record } from '../../core/record.ts'

export type PairingReport = {
  /** The device's serial number. "-1": the truck was unpaired. Empty: there is nothing to report. */
  fobIDAssign: string
  fobIDTruck: number
  /** The carrier pairs phones with trucks itself. The app doesn't choose a truck by the engine that it hears. */
  companyTabletPairing: boolean
}

export const pairingReport = record<PairingReport>(() => ({
  fobIDAssign: '',
  fobIDTruck: 0,
  companyTabletPairing: false,
}))
