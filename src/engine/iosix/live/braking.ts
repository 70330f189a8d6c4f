// Finds hard braking by the engine's speed, which is compared from one second to the next.
import { formatDate } from '../../../core/time/dateTexts.ts'

export type Moment = { Time: number; speed: number; lat: number; lon: number }
export type BrakingSample = Moment & {
  Start: number
  DeltaAcceleration: number
  Force: number
  EventOccurred: boolean
}

/** Samples of the last seconds, oldest first, and when the hard braking began; 0 without one. */
export type Braking = { engineEvent: BrakingSample[]; lastBeginEngineEvent: number }

const SAMPLES = 10
const LONGEST_STEP = 1100
const SLOWEST_MPH = 20

/** `threshold`: a truck that loses more mph than this in a second brakes hard. */
export function nextBraking(before: Braking, moment: Moment, threshold: number): Braking {
  const previous = before.engineEvent.at(-1)
  const calm = { ...moment, Start: 0, DeltaAcceleration: 0, Force: 0, EventOccurred: false }
  if (!previous || moment.Time - previous.Time > LONGEST_STEP)
    return { engineEvent: [calm], lastBeginEngineEvent: 0 }

  const earlier = before.engineEvent.slice(1 - SAMPLES, -1)
  const drop = previous.speed - moment.speed
  const mayBegin = earlier.length + 2 === SAMPLES && previous.speed > SLOWEST_MPH
  const Start = before.lastBeginEngineEvent || (mayBegin ? previous.Time : 0)
  if (drop <= threshold || !Start)
    return { engineEvent: [...earlier, previous, calm], lastBeginEngineEvent: 0 }

  const since = { Start, DeltaAcceleration: moment.Time - Start }
  // From mph lost in a second to g: a mile has 5280 feet, and g is 32 feet per second squared.
  const hard = { ...moment, ...since, Force: (drop * 5280) / 3600 / 32, EventOccurred: true }
  const first = before.lastBeginEngineEvent ? previous : { ...previous, ...since }
  return { engineEvent: [...earlier, first, hard], lastBeginEngineEvent: Start }
}

export const brakingDetails = (samples: BrakingSample[], threshold: number) =>
  `Trigger decrease speed (MPH): ${threshold}<br>Sample Length (miliseconds): 1000<br><br>${samples.map(sampleText).join('')}`

const sampleText = (sample: BrakingSample) =>
  [
    `Timestamp: ${formatDate(sample.Time, 'MM/DD/YYYY HH:mm:ss')}`,
    `Start Event: ${sample.Start ? formatDate(sample.Start, 'MM/DD/YYYY HH:mm:ss') : 'None'}`,
    `Event Offset: ${sample.DeltaAcceleration}`,
    `G Force: ${sample.Force}`,
    `speed: ${sample.speed}`,
    `latitude: ${sample.lat}`,
    `longitude: ${sample.lon}`,
    `EventOccurred: ${sample.EventOccurred ? 'True' : 'False'}<br>`,
  ].join(', ')
