// Short histories of what a driver taps around a halt, and of apps that sleep or die while he works and drives.
import { expect, test, vi } from 'vitest'
import type { Wish } from './cabin.ts'
import { tell } from './steps.ts'

type History = { so: string; told: string; wishes?: Wish[] }

const DRIVEN = 'on duty; 2 minutes; drives 9 minutes'
const ROLLS = `${DRIVEN}; rolls at 10 km/h for 40 seconds`
const EACH: Wish[] = [
  { make: 'IOSiX' },
  { make: 'USB' },
  { make: 'OBD-II' },
  { make: 'J1939' },
  { make: 'no device' },
]

const HISTORIES: History[] = [
  {
    so: 'who pulls up into his place after he has tapped Off Duty rests there',
    told: `${DRIVEN}; halts; 20 seconds; off duty; 1 minute; rolls at 14 km/h for 22 seconds; halts; stops the engine`,
    wishes: [{ make: 'IOSiX' }, { make: 'USB' }, { make: 'no device' }],
  },
  {
    so: 'who taps Off Duty while he rolls rests, although he has closed the app for the night',
    told: `${ROLLS}; off duty; 10 seconds; halts; 30 seconds; the app is dead for 9 hours`,
  },
  {
    so: 'who taps Off Duty at speed rests a minute after the halt',
    told: `${DRIVEN}; rolls at 39 km/h for 20 seconds; off duty; halts`,
    wishes: EACH,
  },
]

test.each(HISTORIES.flatMap(({ wishes = [{}], ...history }) => wishes.map((wish) => ({ ...history, wish }))))(
  '$so ($wish)',
  async ({ told, wish }) => {
    // The phones' own.
    vi.spyOn(console, 'debug').mockReturnValue()
    const { story, faults } = await tell(wish, told.split(/;\s+/))
    if (faults.length > 0) expect.fail(['', ...story, '', ...faults].join('\n'))
  },
)
