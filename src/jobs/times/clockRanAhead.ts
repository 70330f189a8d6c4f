import { storeJobState } from '../../config/snapshot/storeJobState.ts'
import { jobList } from '../../records/route/jobList.ts'

/**
 * The clock had run ahead, and is right again. Stop times that still lie ahead were told by it, and were so much earlier; those
 * that have passed meanwhile nobody can tell from true ones.
 */
export async function moveStopTimesBack(aheadBy: number): Promise<void> {
  const now = Date.now()
  const back = (time: number) => (time > now ? time - aheadBy : time)
  for (const stop of jobList.joblistAll) {
    const { ItemStart, ItemArrive, ItemDepart, ItemEnd, said } = stop
    Object.assign(stop, {
      ItemStart: Math.min(back(ItemStart), back(ItemArrive) || Number.POSITIVE_INFINITY),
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
