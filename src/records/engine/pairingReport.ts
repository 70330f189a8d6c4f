// A new pairing of truck and engine device that the server must hear of. Written by engine/ and login/; jobs/ clears it.
import { record } from '../../core/record.ts'

export type PairingReport = {
  /** The device's serial number; "-1" once unpaired; empty with nothing to report. */
  fobIDAssign: string
  fobIDTruck: number
  /** The carrier pairs phones with trucks: the app picks none by itself. */
  companyTabletPairing: boolean
}

export const pairingReport = record<PairingReport>(() => ({
  fobIDAssign: '',
  fobIDTruck: 0,
  companyTabletPairing: false,
}))
