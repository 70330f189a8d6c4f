// The carrier's names and addresses for the printed log and the ELD output file. Written by server/, jobs/sync/ and the quick set-up.
import { record } from '../../core/record.ts'

export type Carrier = {
  CompanyAddress: string
  CompanyCity: string
  CompanyState: string
  CompanyZip: string
  /** Both 0 while unknown. So are the terminal's. */
  CompanyLat: number
  CompanyLon: number
  TerminalAddress: string
  TerminalCity: string
  TerminalState: string
  TerminalZip: string
  TerminalLat: number
  TerminalLon: number
  DOTNum: string
  /** Number, a blank, state. */
  DriversLicense: string
}

export const carrier = record<Carrier>(() => ({
  CompanyAddress: '',
  CompanyCity: '',
  CompanyState: '',
  CompanyZip: '',
  CompanyLat: 0,
  CompanyLon: 0,
  TerminalAddress: '',
  TerminalCity: '',
  TerminalState: '',
  TerminalZip: '',
  TerminalLat: 0,
  TerminalLon: 0,
  DOTNum: '',
  DriversLicense: '',
}))
