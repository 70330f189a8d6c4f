// Each of these rides changed the log of a truck that stood.
import { expect, test, vi } from 'vitest'
import type { Wish } from './cabin.ts'
import { changedByRides, RADIUS } from './ride.ts'

/**
 * The field so is the name of the test. The field told holds the steps, parted by a semicolon and
 * one space, exactly as the split below expects them.
 */
type Found = { so: string; told: string; wish?: Wish }

/**
 * Ends with the truck standing and no duty told since the halt. Rows that use it alone leave open
 * what he says next, and when; RESTS settles it with on duty, then off duty.
 */
const PARKS = 'on duty; 2 minutes; drives 10 minutes; halts'
const RESTS = `${PARKS}; on duty; 8 minutes; off duty; 2 minutes`
const DRIVES_ON = 'drives 10 minutes; halts; on duty; 3 minutes'
/**
 * The lunch is 0.05 degrees away, 5.56 km. At 65 km/h that needs 308 seconds of rolling, 333 with
 * one halt of 25 seconds at the lights. With 7 minutes there, the same way back and the minute
 * after it, the step takes about 19 minutes.
 */
const LUNCH = 'rides to a lunch, his phone awake; 7 minutes; rides back, his phone awake'

/**
 * The names read on from one another, as in 'nor has who rides home', so a row that is moved or
 * removed may leave the next one without its beginning.
 */
const FOUND: Found[] = [
  {
    so: 'the lake is outside of the short-haul radius, and he is off duty there',
    told: `${RESTS}; rides to the lake, his phone asleep; looks at his hours`,
    wish: { edition: { waste: 1 }, settings: RADIUS },
  },
  {
    so: 'nor does a farm driver lose his exemption for the time at the lake',
    told: `the phone sleeps for 4 hours; 2 minutes; ${RESTS}; rides to the lake, his phone awake; looks at his hours; the phone sleeps for 12 hours`,
    wish: { edition: { agriculture: 1 } },
  },
  {
    so: 'at home across the border, he reads when he may drive where he works',
    told: `the phone sleeps for 8 hours; 2 minutes; ${RESTS}; rides to over the border, his phone asleep; looks at his hours`,
    wish: { road: 'Toledo to London, over the border' },
  },
  {
    so: 'a stop ends when the truck leaves it, not when he rides to his lunch',
    told: `${RESTS}; ${LUNCH}; ${DRIVES_ON}; looks at his stops`,
  },
  {
    so: 'a tablet that has left its cable counts no miles for the truck',
    told: `${PARKS}; stops the engine; 3 minutes; rides to home, his phone awake; off duty; 1 minutes`,
    wish: { make: 'USB' },
  },
  {
    so: 'a tablet that has left its cable has not left the radius around the terminal with the truck',
    told: `${PARKS}; stops the engine; 3 minutes; rides to the lake, his phone awake; off duty; 1 minutes`,
    wish: { make: 'USB', edition: { cmv: 1 }, settings: RADIUS },
  },
  {
    so: 'who fetches a part at work in another car has driven nothing, nor left his stop, once his engine is heard on the road',
    told: `${PARKS}; stops the engine; on duty; 2 minutes; ${LUNCH}; 2 minutes; ${DRIVES_ON}; looks at his stops`,
    wish: { make: 'OBD-II' },
  },
  {
    so: 'nor has who rides away a minute after the halt, and taps nothing',
    told: `${PARKS}; stops the engine; 70 seconds; ${LUNCH}; 2 minutes; ${DRIVES_ON}`,
  },
  {
    so: 'nor has who rides home minutes after the halt, and says only there that he is off duty',
    told: `${PARKS}; 3 minutes; rides to a far home, his phone awake; off duty; the phone sleeps for 17 hours; rides back, his phone awake; on duty; 2 minutes`,
  },
  {
    so: 'also where the engine is heard only on the road again',
    told: `${PARKS}; stops the engine; 8 minutes; rides to a far home, his phone awake; off duty; the phone sleeps for 11 hours; rides back, his phone awake; on duty; 3 minutes; drives 12 minutes; halts; on duty; 2 minutes`,
    wish: { make: 'J1939' },
  },
  {
    so: 'nor has who rides home and back at work',
    told: `${PARKS}; on duty; 11 minutes; rides to home, his phone awake; 11 minutes; rides back, his phone awake; on duty; 3 minutes`,
  },
]

test.each(FOUND)('$so', async ({ told, wish = {} }) => {
  vi.spyOn(console, 'debug').mockReturnValue()
  const changes = await changedByRides(wish, told.split('; '))
  // Failing with the joined lines prints the wish, the steps, the story of the ride and each
  // difference as readable text, where comparing with an empty array would print one quoted list.
  if (changes.length > 0) expect.fail(changes.join('\n'))
})
