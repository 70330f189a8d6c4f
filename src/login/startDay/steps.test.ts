/*
 * Checks the wizard's order of steps without its pages or acts. A table pins the step lists of
 * four typical days, and a property test then walks random days with random taps. The walk repeats
 * by hand what the wizard does between two pages: it asks for a next position until a page or the
 * end is reached.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { type Circumstances, isShown, type StartDayStep, stepFrom, stepsOf } from './steps.ts'

const US_TRUCK: Circumstances = {
  isPassengerBuild: false,
  findsTrucks: true,
  isCanadian: false,
  hasTrailer: true,
  hasDocument: false,
}

// Rows name only what differs from the base day. The Canadian row keeps the trailer, yet has no
// trailer inspection.
test.each<[string, Partial<Circumstances>, string]>([
  [
    'a truck with a trailer',
    {},
    'startmyday sd_certify sd_choosevehicle inspection tinspection sd_manifest sd_ready',
  ],
  [
    'a device that the phone is paired to',
    { findsTrucks: false, hasTrailer: false },
    'startmyday sd_certify inspection sd_manifest sd_ready',
  ],
  [
    'a bus',
    { isPassengerBuild: true, hasTrailer: false },
    'startmyday sd_certify routedetails inspection sd_ready',
  ],
  [
    'a Canadian with his papers',
    { isCanadian: true, hasDocument: true },
    'startmyday sd_certify sd_choosevehicle inspectionca sd_ready',
  ],
])('the day of %s', (_, day, steps) => {
  expect(stepsOf({ ...US_TRUCK, ...day }).join(' ')).toBe(steps)
})

const anyDay = fc.record({
  isPassengerBuild: fc.boolean(),
  findsTrucks: fc.boolean(),
  isCanadian: fc.boolean(),
  hasTrailer: fc.boolean(),
  hasDocument: fc.boolean(),
})
/** Each is a tap; with `true` the driver also does what is asked on the way. */
const anyTaps = fc.array(fc.record({ event: fc.constantFrom('next', 'previous'), does: fc.boolean() }))

test('however he goes back and forth, no step is skipped or comes twice', () => {
  fc.assert(
    fc.property(anyDay, anyTaps, (day, taps) => {
      const steps = stepsOf(day)
      const done = new Set<StartDayStep>()
      let page = 0
      for (const { event, does } of taps) {
        const before = page
        const asked: StartDayStep[] = []
        let at = stepFrom(steps, page, event, (step) => done.has(step))
        // A step that isn't done is still passed, since the search starts after it. From
        // startmyday on the base day, Next asks sd_certify at 1 and stops at page 2.
        while (at < steps.length && !isShown(steps[at])) {
          asked.push(steps[at])
          if (does) done.add(steps[at])
          at = stepFrom(steps, at, 'next', (step) => done.has(step))
        }
        if (at === steps.length) break
        page = at

        const [from, to] = [Math.min(before, page), Math.max(before, page)]
        const between = steps.slice(from + 1, to)
        expect(between.filter(isShown)).toEqual([])
        // Steps done on this walk are in the set already, so those asked are let through the
        // filter too. Previous must ask nothing and move back, except from the first page.
        if (event === 'next')
          expect(between.filter((step) => !done.has(step) || asked.includes(step))).toEqual(asked)
        else expect([asked, page < before || before === 0]).toEqual([[], true])
      }
    }),
  )
})
