/*
 * Tests which steps a driver is offered, and that Next and Back move through them one at a time.
 * The table checks the guided steps of fixed editions and settings. The second test draws random
 * editions, settings and taps, and compares the real page stack with a simple count of open steps
 * after each tap.
 */
import fc from 'fast-check'
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../sim/carrier/carrier.ts'
import { driverPhone } from '../../../sim/carrier/driverPhone.ts'
import { storeSettings } from '../../config/settings.ts'
import { build, buildOf, type EditionFlags } from '../../core/build.ts'
import { pageStack, pushPage } from '../../core/screen/pages/pageStack.ts'
import { quickSetup } from './quickSetup.ts'
import { offeredSteps } from './steps.ts'
import { closeSetUpPages, nextQuickStartStep, prevQuickStartStep, START_PAGE } from './walk.ts'

const CANADIAN = { HOME_COUNTRY: 1 }
const FLEET = { PRODUCT_TYPE: 'F' }
const BY_CARRIER = { RULES_COMPANY_SET: 'true' }

beforeEach(() => driverPhone(openCarrier()))

async function useEdition(flags: Partial<EditionFlags>, settings = {}): Promise<void> {
  // `build` is one shared object, changed in place so that the modules which import it see the new
  // edition.
  Object.assign(build, buildOf(flags))
  // Written out in full because `beforeEach` doesn't run between the random runs: a setting from
  // the run before would otherwise linger.
  const usual = { HOME_COUNTRY: 0, PRODUCT_TYPE: '', RULES_COMPANY_SET: 'false', ALLOW_DRIVE_UPDATE: 0 }
  await storeSettings({ ...usual, ...settings })
}

const OPTIONS = 'off_duty_to_drive alert_when_driving alert_when_in_traffic remember_co_driver_setting'
/**
 * `\w` also matches underscores, so each name is taken whole: `off_duty_to_drive` becomes
 * `option_off_duty_to_drive`.
 */
const END = `${OPTIONS.replace(/\w+/g, 'option_$&')} truckhastrailer newpassword`

test.each<[string, Partial<EditionFlags>, object, string]>([
  ['a carrier’s driver', {}, {}, `language engine regulation special_moves ${END}`],
  [
    'a Canadian on his own',
    { liteVer: 1 },
    CANADIAN,
    `language name address dotnumber engine regulation opzone special_moves ${END}`,
  ],
  ['a fleet in a category', { waste: 1 }, FLEET, `language name dotnumber engine regulation ${END}`],
  ['whose carrier sets the rules', {}, BY_CARRIER, `language engine special_moves ${END}`],
  [
    'whose edition lists them all the same',
    { drav: 1 },
    { ...BY_CARRIER, ...CANADIAN },
    `language engine opzone special_moves ${END}`,
  ],
  [
    'who had an older recorder',
    {},
    { ALLOW_DRIVE_UPDATE: 1 },
    `language engine regulation special_moves enterstartendodometer ${END}`,
  ],
])('the steps of %s', async (_, flags, settings, steps) => {
  await useEdition(flags, settings)
  // Asked as guided, so the row with `drav` 1 lacks `regulation` but keeps `opzone`.
  const names = offeredSteps(true).map(({ page }) => page.replace('qs_', ''))
  expect(names.join(' ')).toBe(steps)
})

const anyFlags = fc.constantFrom(
  {},
  { liteVer: 1 },
  { drav: 1 },
  { waste: 1 },
  { passenger: 1 },
) as fc.Arbitrary<Partial<EditionFlags>>
/**
 * No two of these objects share a key, so merging loses nothing. The empty choice gives the usual
 * settings.
 */
const anySettings = fc
  .subarray([CANADIAN, FLEET, BY_CARRIER, { ALLOW_DRIVE_UPDATE: 1 }])
  .map((chosen) => Object.assign({}, ...chosen))
/** A page may refuse to be left, and an impatient driver taps twice. */
const anyTaps = fc.array(
  fc.record({ way: fc.constantFrom('next', 'next', 'back'), twice: fc.boolean(), refuses: fc.boolean() }),
  { maxLength: 40 },
)

test('however he goes back and forth, no step is skipped or comes twice', async () => {
  await fc.assert(
    fc.asyncProperty(anyFlags, anySettings, anyTaps, async (flags, settings, taps) => {
      await useEdition(flags, settings)
      let refuses = false
      // Reads `refuses` when called, so each tap decides anew whether the page lets go.
      const leave = async () => !refuses
      // Only page and title are kept of the real steps. Without `enter` and `closed`, no device
      // search or storing gets in the way of the navigation.
      quickSetup.steps = offeredSteps(true).map(({ page, title }) => ({ page, title, leave }))
      quickSetup.isGuided = true
      const pages = quickSetup.steps.map(({ page }) => page)
      for (const page of ['home', START_PAGE] as const) await pushPage(page)

      let at = 0
      for (const { way, twice, ...tap } of taps) {
        refuses = tap.refuses
        const move = () => (way === 'next' ? nextQuickStartStep(closeSetUpPages) : prevQuickStartStep())
        // Both taps start before either has ended, yet the count below moves by one: the second
        // must be ignored.
        await Promise.all(twice ? [move(), move()] : [move()])

        // `at` is the number of steps open above the start page. Back at 0 changes nothing. Next
        // at 0 succeeds even with `refuses`, since the start page has no `leave`; at 1 a refusal
        // keeps it at 1.
        if (way === 'back') at = Math.max(0, at - 1)
        else if (at === 0 || !refuses) at++
        // Next on the last step has ended the set-up, so there is nothing left to tap.
        if (at > pages.length) break
        expect(pageStack.pages.map(({ name }) => name)).toEqual(['home', START_PAGE, ...pages.slice(0, at)])
      }
      if (at > pages.length) expect(pageStack.pages.map(({ name }) => name)).toEqual(['home'])
      // The page stack outlives a run. Steps left open by a short one would lie under those of the
      // next.
      await closeSetUpPages()
    }),
  )
})
