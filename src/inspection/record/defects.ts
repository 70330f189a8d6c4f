import type { Inspection } from '../../records/route/inspection.ts'

type Checked = Pick<Inspection, 'checkList' | 'assetType'>

/**
 * The items for the kind of vehicle that is inspected. If the driver marked defects of a truck and then chose the
 * trailer, those don't count.
 */
export const inspectedItems = ({ checkList, assetType }: Checked) =>
  checkList.filter((item) => item.assetType === assetType)

export const defectsOf = (inspection: Checked) => inspectedItems(inspection).filter(({ ok }) => !ok)

export const countNeedsAttention = (inspection: Checked) => defectsOf(inspection).length

/** By a marked item, or by the vehicle's condition alone. */
export const needsAttention = (inspection: Checked & Pick<Inspection, 'postInspection'>) =>
  countNeedsAttention(inspection) > 0 || Number(inspection.postInspection) > 0
