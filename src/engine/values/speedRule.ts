// Whether the engine's speed counts: only a broadcast speed begins driving.
export type SpeedFacts = {
  mph: number
  /** Ms since the truck last stood. */
  movingFor: number
  /** The driver is at work, or wants his driving found while off duty too. */
  qualifies: boolean
  /** The carrier wants him asked, and he isn't driving yet. */
  mustBeAsked: boolean
  isAsked: boolean
  /** He has said yes, or let the question run out. */
  hasAgreed: boolean
  unidentifiedMinutes: number
}

export type SpeedLimits = { forcedMph: number; wait: number; waitUnasked: number }

export function judgeSpeed(facts: SpeedFacts, limits: SpeedLimits): 'force' | 'broadcast' | 'ask' | 'hold' {
  const after = (wait: number) => (facts.movingFor > wait ? 'broadcast' : 'hold')
  if (!facts.qualifies) return 'hold'
  if (facts.mph > limits.forcedMph && facts.movingFor > limits.wait) return 'force'
  if (facts.mph <= 5) return 'hold'
  if (!facts.mustBeAsked) return after(limits.wait)
  if (facts.unidentifiedMinutes >= 15) return after(limits.waitUnasked)
  if (facts.isAsked) return 'hold'
  return facts.hasAgreed ? 'broadcast' : 'ask'
}
