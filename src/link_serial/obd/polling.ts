import { SECOND } from '../../core/text/units.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { obdData } from '../../records/engine/obdData.ts'
import { queueCommand, runInTurn } from '../connection/commandQueue.ts'
import { storeValues } from './values.ts'

const { every, after, cancel, isRunning } = ownTimers()

/** What a truck's own bus is asked, and how long after the tick. */
const J1939_REQUESTS: [ms: number, request: string, timeout: number][] = [
  [500, '00FEE5', 3 * SECOND],
  [SECOND, '0100', 1500],
  [2500, '00FE6C', 3 * SECOND],
  [4 * SECOND, '0100', 1500],
  [5 * SECOND, '00FEC1', 3 * SECOND],
]

/** Asks the adapter for the truck's values, again and again. */
export function streamFromTruck(isJ1939: () => boolean): void {
  every('poll', engineTuning.modemReadFrequency, () => {
    if (!isJ1939()) ask()
    else if (!isRunning('store')) askJ1939()
  })
}

export const isStreaming = () => isRunning('poll')

export function clearObdTimers(): void {
  cancel('poll')
  for (const [ms] of J1939_REQUESTS) cancel(`ask at ${ms}`)
  cancel('store')
}

function ask(): void {
  // The last digit is how many replies the adapter waits for.
  const requests = ['01211', ...(obdData.lastVIN ? [] : ['0902']), '010D1', '010C1', '01311']
  for (const request of requests) queueCommand(request, 3 * SECOND)
  runInTurn(storeValues)
}

function askJ1939(): void {
  if (!obdData.lastVIN) queueCommand('00FEEC', 3 * SECOND)
  for (const [ms, request, timeout] of J1939_REQUESTS)
    after(`ask at ${ms}`, ms, () => queueCommand(request, timeout))
  after('store', 5500, () => runInTurn(storeValues))
}
