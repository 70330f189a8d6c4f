// Whatever becomes of his phones, they and the carrier have what the driver has entered.
import { test } from 'vitest'
import { PAPERWORK } from '../weeks/papers/deeds.ts'
import type { Fortnight } from './fortnight.ts'
import { holds } from './hold.ts'

const COMES =
  '6:00; is sent to the mill, the store, the port; drives to the yard; gets into Truck 118; signs in; on duty'
const each = (tells: (kind: string, place: number) => string) => Object.keys(PAPERWORK).map(tells).join('; ')
const DUTIES = ['off duty', 'on duty', 'sleeper', 'on duty']

const HISTORIES: Record<string, Omit<Fortnight, 'make' | 'lives'> & { dale: string }> = {
  'on a full phone, an entry is whole or refused': {
    dale: `${COMES}; 12 minutes; ${each((kind, place) => `enters a ${kind}, and ${1 + (place % 4)} writes fail; enters a ${kind}`)}`,
  },
  'where the app dies meanwhile, an entry is whole or missing': {
    dale: `${COMES}; 12 minutes; ${each((kind, place) => `enters a ${kind}, and the app dies with write ${1 + (place % 5)}, which is lost`)}`,
  },
  'a duty outlives the app, with whatever write it dies': {
    dale: `${COMES}; 3 minutes; ${Array.from({ length: 12 }, (_, nth) => `${DUTIES[nth % 4]}, and the app dies with write ${1 + nth}, which is ${nth % 3 ? 'stored' : 'lost'}; 3 minutes`).join('; ')}`,
  },
  'in the night in which the clocks change, on two phones, and where the office corrects the day before': {
    begins: '2026-10-31T04:00:20',
    dale: `${COMES}; drives to the mill; 9 minutes; drives to the yard; taps sleeper by mistake; stops the engine; 15 minutes;
      takes his other phone; 3 minutes; off duty; the phone sleeps; 23:57; looks at the phone; sleeper; in 5 minutes the phone sleeps;
      6:00 next day; is sent to the farm; looks at the phone; on duty; his office corrects yesterday; 15 minutes; takes his other phone;
      drives to the farm; 9 minutes`,
  },
}

test.each(Object.entries(HISTORIES))('%s', async (_, { dale, ...more }) => {
  await holds({ make: 'IOSiX', ...more, lives: { Dale: dale.replaceAll(/\s+/g, ' ') } })
})
