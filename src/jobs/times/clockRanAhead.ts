import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { jobList } from '../../records/route/jobList.ts'

/**
 * A clock that had run ahead was set back, at `since`. What the stops tell of later times was so much earlier; where such a time
 * has passed meanwhile, nobody can tell it from a true one.
 */
export async function moveStopTimesBack({
  since,
  aheadBy,
}: {
  since: number
  aheadBy: number
}): Promise<void> {
  const back = (time: number) => (time > since ? time - aheadBy : time)
  for (const stop of jobList.joblistAll) {
    const { ItemStart, ItemArrive, ItemDepart, ItemEnd, said } = stop
    Object.assign(stop, {
      ItemStart: Math.min(back(ItemStart), back(ItemArrive) || Infinity),
      ItemArrive: back(ItemArrive),
      ItemDepart: back(ItemDepart),
      ItemEnd: back(ItemEnd),
      ...(said && {
        said: Object.fromEntries(Object.entries(said).map(([what, time]) => [what, back(time)])),
      }),
    })
  }
  await storeJobState('forced')
}
