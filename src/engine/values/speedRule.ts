// Decides whether the engine's speed counts as the truck's. Only a speed that counts can begin driving.
export type SpeedFacts = {
  mph: number
  /** Ms since the truck last stood. */
  movingFor: number
  /** The driver is at work, or wants the app to notice driving while he is off duty, too. */
  qualifies: boolean
  /** The carrier wants the driver to be asked, and he isn't driving yet. */
  mustBeAsked: boolean
  isAsked: boolean
  /** The driver has said yes, or the countdown has ended without an answer. */
  hasAgreed: boolean
  unidentifiedMinutes: number
}

export type SpeedLimits = { forcedMph: number; wait: number; waitUnasked: number }

const SLOWEST_MPH = 5
/** After so many minutes of driving that nobody's log explains, the driver isn't asked any more. */
const MOST_UNIDENTIFIED = 15

export function judgeSpeed(facts: SpeedFacts, limits: SpeedLimits): 'force' | 'broadcast' | 'ask' | 'hold' {
  const after = (wait: number) => (facts.movingFor > wait ? 'broadcast' : 'hold')
  if (!facts.qualifies) return 'hold'
  if (facts.mph > limits.forcedMph && facts.movingFor > limits.wait) return 'force'
  if (facts.mph <= SLOWEST_MPH) return 'hold'
  if (!facts.mustBeAsked) return after(limits.wait)
  if (facts.unidentifiedMinutes >= MOST_UNIDENTIFIED) return after(limits.waitUnasked)
  if (facts.isAsked) return 'hold'
  return facts.hasAgreed ? 'broadcast' : 'ask'
}
