/** What the page of the firmware update goes by. Versions are 0 while unknown. */
export type UpdateState = {
  current: number
  target: number
  isUpdating: boolean
  hasFailed: boolean
  isReachable: boolean
}

/** 0 for a version that isn't a plain number: such a device isn't updated by hand. */
export const versionOf = (version: string | number) => Math.max(0, Number(version) || 0)

const isCurrent = ({ current, target }: UpdateState) => target === 0 || current === target

export function statusOf(state: UpdateState): 'Updating' | 'Update Failed' | 'Nothing to update' | 'Waiting' {
  if (state.isUpdating) return 'Updating'
  if (state.hasFailed) return 'Update Failed'
  return isCurrent(state) ? 'Nothing to update' : 'Waiting'
}

export const readyToDownload = (state: UpdateState) =>
  state.isReachable && !state.isUpdating && state.current > 0 && !isCurrent(state)
