const PROPERTY = 'for Property Carrying vehicles'
const PASSENGER = 'for Passenger Carrying vehicles'
const BOTH = 'for Property/Passenger Carrying vehicles'

const US_LIMITS = [
  `Maximum of 11 hrs of Driving per shift ${PROPERTY}`,
  `Maximum of 10 hrs of Driving per shift ${PASSENGER}`,
  `Maximum of 14 hrs of On-Duty per shift ${PROPERTY}`,
  `Maximum of 15 hrs of On-Duty per shift ${PASSENGER}`,
  `Reset of shift requires 10 hrs Off-Duty ${PROPERTY}`,
  `Reset of shift requires 8 hrs Off-Duty ${PASSENGER}`,
  'Reset of the cycle requires 34 hrs Off-Duty',
]

const shiftLimits = (driving: number, onDuty: number) => [
  `Maximum of ${driving} hrs of driving per shift ${BOTH}`,
  `Maximum of ${onDuty} hrs of On-Duty per shift ${BOTH}`,
]

/** The settings store a cycle as its place in this list, from 1: 2 is "US 70 Hour/8 Day". A driver exempt from the rules has 0. */
const CYCLES = [
  { name: 'US 60 Hour/7 Day', limits: US_LIMITS },
  { name: 'US 70 Hour/8 Day', limits: US_LIMITS },
  {
    name: 'Canada 70 Hour/7 Day - Cycle 1',
    limits: [
      ...shiftLimits(13, 14),
      'Reset of shift requires 8 hrs Off-Duty',
      'Reset of the cycle requires 36 hrs Off-Duty',
    ],
  },
  {
    name: 'California 80 Hour/8 Day',
    limits: [
      `Maximum of 12 hrs of driving per shift ${PROPERTY}`,
      `Maximum of 10 hrs of driving ${PASSENGER}`,
      `Maximum of 16 hrs of On-Duty per shift ${PROPERTY}`,
      'Maximum of 15 hrs of On-Duty per shift for Passenger Carrying',
      'Reset of shift requires 10 hrs Off-Duty',
      'Reset of the cycle requires 34 hrs Off-Duty<br>',
    ],
  },
  {
    name: 'CA 112 Hour/8 Day',
    limits: [
      ...shiftLimits(13, 14),
      'Reset of the shift requires 8 hrs Off-Duty',
      'Reset of the cycle requires 36 hrs Off-Duty',
    ],
  },
  {
    name: 'Canada 120 Hour/14 Day - Cycle 2',
    limits: [
      ...shiftLimits(13, 14),
      'Reset of the shift requires 8 hrs Off-Duty',
      'Reset of the cycle requires 72 hrs Off-Duty',
    ],
  },
  {
    name: 'Texas 70 Hour/7 Day',
    limits: [
      ...shiftLimits(12, 14),
      'Reset of the shift requires 8 hrs Off-Duty',
      'Reset of the cycle requires 34 hrs Off-Duty',
    ],
  },
  {
    name: 'Alberta Provincial',
    limits: [
      ...shiftLimits(13, 15),
      'Reset of the shift requires 8 hrs Off-Duty',
      'Reset of the cycle requires 34 hrs Off-Duty',
    ],
  },
]

export const cycleList = CYCLES.map(({ name }) => name)

/** The limits of each cycle as markup, for a prompt. */
export const cycleListLimits = CYCLES.map(({ limits }) =>
  limits.map((limit) => `&nbsp;&nbsp;&nbsp;${limit}`).join('<br>'),
)

/** The operating zones 1 to 3. */
export const opZone = [
  'South of latitude 60°N in Canada',
  'North of latitude 60°N in Canada',
  'United States',
]

export const cycleName = (cycle: number): string | undefined => cycleList[cycle - 1]

export const US_RULES = 0
export const CANADIAN_RULES = 1
export type RuleCountry = typeof US_RULES | typeof CANADIAN_RULES

/** The 9 has no name in `CYCLES`, and counts as a US cycle all the same. The 5, "CA 112 Hour", has Canada's limits. */
const US_CYCLES = [1, 2, 4, 7, 9]

/** Whose rules set the limits of a selected cycle. */
export const getCycleCountry = (selection: number): RuleCountry =>
  US_CYCLES.includes(selection) ? US_RULES : CANADIAN_RULES

const CANADA_CYCLE_1 = 3
const CANADA_CYCLE_2 = 6

export const canadianCycleType = (cycle: number | undefined) => (cycle === CANADA_CYCLE_2 ? 2 : 1)

/** Put behind the name of Canada's cycle 1 while the truck is north of 60°, where its limits are others. */
export const northNote = (canadianCycle: number | undefined, latitude: number) =>
  canadianCycle === CANADA_CYCLE_1 && latitude > 60 ? ', North of 60°' : ''

const DUTIES = ['Off Duty', 'Sleeping', 'Driving', 'On Duty']

/** Undefined for a special move, as a yard move. */
export const dutyString = (status: number): string | undefined => DUTIES[status]
