// The repair that the driver writes down. Written by inspection/; upload/ adds the id of the mechanic's signature.
import { record } from '../../core/record.ts'

export type FldMaint = {
  /** -1 is none, 0 a new one. */
  fldMaintAssetId: number
  /** 1 the power unit, 2 the trailer; absent until chosen. */
  assetType?: 1 | 2
  /** As typed, in the driver's unit. */
  odometer?: number
  resolution: string
  parts: string
  /** The mechanic. */
  resolvedBy: string
  scheduleType: number
  PictureID: number | string
  signatureAdded: boolean
}

export const fldMaint = record<FldMaint>(() => ({
  fldMaintAssetId: -1,
  resolution: '',
  parts: '',
  resolvedBy: '',
  scheduleType: 1,
  PictureID: 0,
  signatureAdded: false,
}))
