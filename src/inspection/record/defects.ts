import type { Inspection } from '../../records/route/inspection.ts'

type Checked = Pick<Inspection, 'checkList' | 'assetType'>

/** The items of the vehicle that is inspected: what was marked for another one doesn't count. */
export const inspectedItems = ({ checkList, assetType }: Checked) =>
  checkList.filter((item) => item.assetType === assetType)

export const defectsOf = (inspection: Checked) => inspectedItems(inspection).filter(({ ok }) => !ok)

export const countNeedsAttention = (inspection: Checked) => defectsOf(inspection).length
