import { notBuilt } from '../../core/notBuilt.ts'

export type NewLocation = {
  name: string
  /** An `agID` of the commodities. */
  commodityType: string
  /** Absent: it lies where the phone is, or at `address`. */
  position?: { lat: number; lon: number }
  address?: { street: string; city: string; state: string; zip: string }
}

/** Why a location wasn't made. The driver has been told, unless it was asked for quietly. */
export type LocationRefused = 'no name' | 'known already' | 'no place' | 'not stored'

export async function createAJobFromLocation(
  _location: NewLocation,
  _options: { quiet?: boolean } = {},
): Promise<{ jobID: number } | LocationRefused> {
  notBuilt('createAJobFromLocation')
  return 'not stored'
}

export async function uploadNewJob(): Promise<void> {
  notBuilt('uploadNewJob')
}
