// What the random fortnights have found, in its shortest form.
import { expect, test, vi } from 'vitest'
import { type Fortnight, tell } from './fortnight.ts'

type History = { so: string; make: Fortnight['make']; told: string }

const HISTORIES: History[] = [
  {
    so: 'who says later what he did at a stop has done it there, with the odometer of that time',
    make: 'none',
    told: '6:00; gets into Truck 118; on duty; 3 minutes; drives to the mill; 9 minutes; the phone sleeps; 36 minutes; looks at the phone; drives to the port; 10 minutes',
  },
  {
    so: 'who signs out for the night has rested in the truck that he had',
    make: 'IOSiX',
    told: '6:00; gets into Truck 118; on duty; 3 minutes; drives to the mill; drives to the yard; off duty; gets out; signs out; 6:00 next day; signs in; gets into Truck 118; on duty; 3 minutes; drives to the mill; 8 minutes',
  },
]

test.each(HISTORIES)('$so', async ({ make, told }) => {
  vi.spyOn(console, 'debug').mockReturnValue()
  const { story, faults } = await tell({ make, lives: { Dale: told.split('; ') } })
  if (faults.length > 0) expect.fail(['', ...story, '', ...faults].join('\n'))
})
