import { CANADIAN_RULES, canadianCycleType, type RuleCountry, US_RULES } from '../../../core/cycles.ts'
import { text } from '../../../i18n/text.ts'

/** The driver's cycle in each country. Either both are set or both are 0. */
export type Cycles = Record<RuleCountry, number>

export const WITHOUT_CYCLE: Cycles = { [US_RULES]: 0, [CANADIAN_RULES]: 0 }
const FIRST_CYCLES: Cycles = { [US_RULES]: 1, [CANADIAN_RULES]: 3 }

export function withCycle(cycles: Cycles, country: RuleCountry, cycle: number): Cycles {
  if (cycle === 0) return WITHOUT_CYCLE
  return {
    [US_RULES]: cycles[US_RULES] || FIRST_CYCLES[US_RULES],
    [CANADIAN_RULES]: cycles[CANADIAN_RULES] || FIRST_CYCLES[CANADIAN_RULES],
    [country]: cycle,
  } as Cycles
}

type Asked = {
  country: RuleCountry
  cycle: number
  /** The stored cycles, which count until the step is left. */
  stored: Cycles
  /** Hours off duty that the driver still needs before he may change; 0 for none. */
  awaitedHours: number
  usMustReset: boolean
}

export type CycleAnswer = 'stands' | 'not reset' | 'asks'

/** Whether the driver may change his cycle, must wait, or is asked first. */
export function judgeCycle({ country, cycle, stored, awaitedHours, usMustReset }: Asked): CycleAnswer {
  if (cycle === 0) return 'stands'
  if (awaitedHours > 0) {
    const mustReset = country === CANADIAN_RULES || usMustReset
    return mustReset && stored[country] !== 0 && stored[country] !== cycle ? 'not reset' : 'stands'
  }
  const isOtherType = canadianCycleType(cycle) !== canadianCycleType(stored[CANADIAN_RULES])
  return country === CANADIAN_RULES && isOtherType ? 'asks' : 'stands'
}

export const REFUSALS = {
  [CANADIAN_RULES]: (hours: number) => ({
    title: 'CYCLE NOT RESET',
    message: text(
      'You May not change your current Canadian cycle to a new cycle until you have completed a cycle reset per SOR/2005-313 Section 29(1). You still have {0} Off-Duty Hours remaining to complete for your cycle reset.',
      hours.toFixed(2),
    ),
  }),
  [US_RULES]: () => ({
    title: 'CYCLE NOT RESET',
    message:
      'You May not change your current US cycle to a new cycle until you have completed a cycle reset.',
  }),
}

const TYPES = {
  1: { length: 'seven-day', rest: 36, other: 2 },
  2: { length: '14-day', rest: 72, other: 1 },
}

/** `hours`: off duty that the driver would need before he could change back. */
export function questionFor(type: 1 | 2, hours: number) {
  const { length, rest, other } = TYPES[type]
  const left =
    hours > 0
      ? ` ${text('YOU CURRENTLY HAVE {0} OFF-DUTY HOURS REMAINING TO COMPLETE BEFORE YOU CAN CHANGE BACK.', hours.toFixed(2))}`
      : ''
  return {
    title: 'CHANGE THE CYCLE',
    msg: text(
      'You have selected Cycle {0}. This is a {1} cycle. When using this cycle, in order to reset your hours to zero, you must take {2} consecutive hours off-duty.',
      type,
      text(length),
      rest,
    ),
    msg2: `${text(
      'WARNING: ONCE YOU SWITCH TO CYCLE {0} YOU MUST TAKE {1} HOURS OFF-DUTY BEFORE YOU CAN SWITCH BACK TO CYCLE {2}.',
      type,
      rest,
      other,
    )}${left}<br><br>${text('WOULD YOU LIKE TO CHANGE TO CYCLE {0}?', type)}`,
  }
}
