// The parts of a vehicle inspection. The open page keeps the form itself.

type CheckItem = {
  /** A number of its own, not its place in the list. */
  ID: number
  name: string
  /** False: it needs repair. */
  ok: boolean
  /** Only the first item of a group has one. */
  sectionHeader: string
  /** 1 of the power unit, 2 of the trailer, 3 of both together. */
  assetType: 1 | 2 | 3
}

export type UsCheckItem = CheckItem & {
  country: 1
  /** The item's code in the stored inspection. A blank at its end belongs to the code. */
  dbfield: string
  hideItem: boolean
}

export type CanadianCheckItem = CheckItem & {
  country: 2
  subSection: string
  /** 0 a minor defect, 1 a major one. */
  defectLevel: 0 | 1
}

/** Fields that the driver hasn't chosen yet are absent. */
export type Inspection = {
  checkList: (UsCheckItem | CanadianCheckItem)[]
  /** The engine's odometer in miles; 0 is no reading. */
  inspectOD?: number
  /** The inspected asset; 0 is none. */
  inspectionID?: number
  /** 1 the power unit, 2 the trailer, 3 both on the Canadian form. */
  assetType?: 1 | 2 | 3
  /** Before and after the trip: 2 and 3 in the US, 1 and 2 in Canada. */
  trip?: 1 | 2 | 3
  comments: string
  /** 0 may be driven, 1 needs a mechanic within 30 days, 2 must not be driven. */
  postInspection?: 0 | 1 | 2
}
