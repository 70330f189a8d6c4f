// Short histories of what a driver taps around a halt, and of apps that sleep or die while he works and drives.
import { expect, test, vi } from 'vitest'
import { SECOND } from '../../src/core/text/units.ts'
import type { Wish } from './cabin.ts'
import { tell } from './steps.ts'

/** `but`: the one fault that is left. */
type History = { so: string; told: string; but?: string; wishes?: Wish[] }

/**
 * Two minutes on duty and nine of driving, eleven told in all, and it ends with the truck still
 * moving: a history that needs a stop tells `halts` itself. Clock times written out further down
 * rest on these lengths. After this beginning and an app that is dead for 40 minutes, one history
 * awaits a question about 7:12 AM to 7:51 AM, and another with `10 hours` before it awaits one
 * that begins at 5:12 PM, just ten hours later. A longer or shorter drive here moves those times,
 * and these histories must then be changed with it.
 */
const DRIVEN = 'on duty; 2 minutes; drives 9 minutes'
/**
 * The same drive with 40 seconds at 10 km/h after it, some 110 metres. It names no halt, so that
 * the tap which follows falls before the truck stands. The histories that use it tell the tap,
 * then 10 or 12 seconds, and only then `halts`; with a `halts` at the end of this text they would
 * become plain taps at a standstill, and would no longer try what their titles say. As it is built
 * on `DRIVEN`, a change there reaches these histories too.
 */
const ROLLS = `${DRIVEN}; rolls at 10 km/h for 40 seconds`
/**
 * Not the list of the same name in `deeds.ts`, which has neither the duty nor the drive nor the
 * halt. Here the driver is on duty first, sits beside his colleague for a minute, and is driven
 * for nine, so ten minutes pass before the next step, and the truck stands. The three histories
 * that leave a fault at 7:14, 7:20 and 7:22 AM all begin with this, so its lengths are part of
 * those times. What a history adds next is told at a stop: the carrier's news, a duty, or a change
 * at the wheel.
 */
const BESIDE = 'on duty; is beside his colleague, who drives; 1 minute; drives 9 minutes; halts'
/**
 * The halt and the beginning of the route come before the duty, in the order that
 * `leavesYardBlindly` has too. The two histories that use this go on alike: 5 minutes of standing,
 * 40 of driving and 10 of standing, 55 in all, once with a phone that sleeps and once with an app
 * that is dead. They should stay the same but for that, so that a failure of just one of them
 * points to the difference between sleep and death.
 */
const IN_YARD = 'halts; begins a route; 2 minutes; on duty; drives to the next stop; 12 minutes'
/**
 * For histories that must hold whatever the truck is connected to, with `no device` as one of the
 * cases. Each entry sets the make alone and leaves the other wishes, such as `detects`, to `tell`.
 * A make added here adds a run to every history that names this list. It isn't all that a wish can
 * ask for: `IOSiX Wi-Fi` is wished for by one history on its own. The objects are handed on as
 * they are, not copied, so the same ones serve several histories, and nothing that gets one may
 * write to it.
 */
const EACH: Wish[] = [
  { make: 'IOSiX' },
  { make: 'USB' },
  { make: 'OBD-II' },
  { make: 'J1939' },
  { make: 'no device' },
]

/**
 * The order matters to a reader, though not to the runs: many titles begin with `and`, `also`,
 * `nor` or `but`, and make sense only after the one above, so an entry moved alone loses its
 * meaning. In `told`, a semicolon with white space after it ends a step, and a line break counts
 * as such space. A comma ends nothing: `the app is dead for 35 minutes, and he arrives after 30
 * minutes` is one step. Without `wishes` a history is told once, with an empty wish. Without `but`
 * it must end with no fault at all.
 */
const HISTORIES: History[] = [
  {
    so: 'who unloads while his app is dead has worked',
    told: 'on duty; 19 minutes; the app is dead for 89 minutes; 6 minutes',
  },
  {
    so: 'who drives on when his app is opened again is driving',
    told: `${DRIVEN}; the app is dead for 70 minutes; drives 15 minutes; halts`,
    wishes: EACH,
  },
  {
    so: 'also in the minute in which he opens it, and is asked',
    told: 'on duty; 119 seconds; drives 8 minutes; the app is dead for 142 minutes; drives 4 minutes; halts',
  },
  {
    so: 'who drove when his app died is asked how far, where no device remembers it',
    told: `${DRIVEN}; the app is dead for 37 minutes; drives 11 minutes; halts; 2 minutes`,
    wishes: [{ make: 'OBD-II' }, { make: 'no device' }],
  },
  {
    so: 'and for each time anew',
    told: `${DRIVEN}; the app is dead for 37 minutes; drives 11 minutes; the app is dead for 29 minutes; drives 8 minutes; halts;
      2 minutes`,
    wishes: [{ make: 'no device' }],
  },
  {
    so: 'and also if he closes the app at once, and again before he has answered; then not once more',
    told: `${DRIVEN}; looks away from his phone; the app is dead for 35 minutes, and he arrives after 30 minutes; 20 seconds;
      the app is dead for 3 minutes; 20 minutes; the app is dead for 8 minutes; 2 minutes; is asked what he did, and Driving stands out;
      looks at his phone; 10 seconds; the app is dead for 8 minutes; 3 minutes`,
    wishes: [{ make: 'OBD-II' }, { make: 'no device' }],
  },
  {
    so: 'also in the morning, if he went off duty when he had arrived, and closed the app at once',
    told: `10 hours; ${DRIVEN}; looks away from his phone; the app is dead for 35 minutes, and he arrives after 30 minutes; 10 seconds;
      off duty; 10 seconds; the app is dead for 11 hours; 3 minutes; is asked what he did from 06/10, 5:12 PM to 06/10, 5:46 PM;
      looks at his phone; 1 minute`,
    wishes: [{ make: 'no device' }],
  },
  {
    so: 'and so is who drove on over midnight',
    told: `16 hours; on duty; 2 minutes; drives 7 minutes; looks away from his phone; the app is dead for 58 minutes; drives 9 minutes; halts;
      2 minutes; is asked what he did from 06/10, 11:10 PM to 12:07 AM; looks at his phone; 1 minute`,
    wishes: [{ make: 'J1939' }],
  },
  {
    so: 'and so is who drove on while his phone slept',
    told: `${DRIVEN}; the phone sleeps for 1 hour; drives 10 minutes; halts; 2 minutes`,
    wishes: [{ make: 'OBD-II' }, { make: 'no device' }],
  },
  {
    so: 'also if his app ends just after it woke',
    told: `${DRIVEN}; the phone sleeps for 40 minutes; 10 seconds; the app is dead for 10 seconds; drives 10 minutes; halts; 2 minutes`,
    wishes: [{ make: 'OBD-II' }],
  },
  {
    so: 'and after a longer sleep',
    told: `${DRIVEN}; the phone sleeps for 70 minutes; 10 seconds; the app is dead for 10 seconds; drives 10 minutes; halts; 2 minutes`,
    wishes: [{ make: 'no device' }],
  },
  {
    so: 'also over midnight',
    told: `16 hours; ${DRIVEN}; the phone sleeps for 70 minutes; drives 5 minutes; halts; 2 minutes`,
    wishes: [{ make: 'no device' }],
  },
  {
    so: 'but not who arrived before his phone slept',
    told: `${DRIVEN}; halts; 20 seconds; looks away from his phone; the phone sleeps for 2 hours; 3 minutes; is asked nothing`,
    wishes: [{ make: 'no device' }],
  },
  {
    so: 'who halts, and drives on while his phone sleeps for some minutes, has driven all the time',
    told: `${DRIVEN}; halts; 3 minutes; the phone sleeps for 5 minutes, and he sets off after 1 minute; drives 10 minutes; halts`,
    wishes: [{ make: 'OBD-II' }],
  },
  {
    so: 'who set off without his app, and opens it on the road, is asked what he did',
    told: `${DRIVEN}; halts; on duty; 5 minutes; the app is dead for 40 minutes, and he sets off after 10 minutes; drives 6 minutes;
      halts; 2 minutes`,
    wishes: [{ make: 'J1939' }, { make: 'no device' }],
  },
  {
    so: 'also if his app died as he tapped On Duty',
    told: `off duty; 5 minutes; on duty; the app is dead for 40 minutes, and he sets off after 1 minute; drives 10 minutes; halts;
      2 minutes`,
    wishes: [{ make: 'J1939' }],
  },
  {
    so: 'who taps Off Duty before he answers rests since that tap',
    told: `on duty; 19 minutes; looks away from his phone; the app is dead for 89 minutes; 3 minutes; off duty; 12 minutes;
      looks at his phone; 5 minutes`,
  },
  {
    so: 'who answers Off Duty by mistake, and corrects his log, is still at work',
    told: `on duty; 19 minutes; looks away from his phone; the app is dead for 89 minutes; answers Off Duty by mistake;
      looks at his phone; 3 minutes; makes on duty of his last rest; 6 minutes`,
  },
  {
    so: 'who pulls up into his place after he has tapped Off Duty rests there',
    told: `${DRIVEN}; halts; 20 seconds; off duty; 1 minute; rolls at 14 km/h for 22 seconds; halts; stops the engine`,
    wishes: [...EACH, { detects: true }],
  },
  {
    so: 'who taps Off Duty while he rolls rests once the truck stands, although the phone sleeps by then',
    told: `${ROLLS}; off duty; 10 seconds; halts; 30 seconds; the phone sleeps for 9 hours`,
  },
  {
    so: 'and although he has closed the app',
    told: `${ROLLS}; off duty; 10 seconds; halts; 30 seconds; the app is dead for 40 minutes`,
  },
  {
    so: 'and although he has closed it for the night',
    told: `${ROLLS}; off duty; 10 seconds; halts; 30 seconds; the app is dead for 9 hours`,
  },
  {
    so: 'who halts drives for six minutes more, and no longer if his app ends meanwhile',
    told: `${DRIVEN}; halts; 4 minutes; the app is dead for 3 minutes; 9 minutes`,
    wishes: EACH,
  },
  {
    so: 'also if he sets off again a minute after he has opened it',
    told: `${DRIVEN}; halts; 339 seconds; the app is dead for 5 minutes; 60 seconds; drives 5 minutes; halts`,
    wishes: [{ make: 'J1939' }],
  },
  {
    so: 'also if his phone was locked at the end of them, and he taps Off Duty as soon as he looks at it',
    told: `${DRIVEN}; halts; 5 minutes; the phone sleeps for 6 minutes; 5 seconds; off duty; 10 minutes`,
  },
  {
    so: 'who taps On Duty while he rolls works once the truck stands',
    told: `${ROLLS}; on duty; 12 seconds; halts`,
  },
  {
    so: 'but who taps On Duty and drives off drives on where neither engine nor satellites are heard',
    told: `${DRIVEN}; halts; sees no satellites; off duty; stops the engine; 14 minutes; 38 seconds; on duty; 54 seconds;
      drives 8 minutes; halts`,
    wishes: [{ make: 'IOSiX Wi-Fi' }],
  },
  {
    so: 'On Duty holds on a phone that is slow to find itself',
    told: `${DRIVEN}; halts; 4 seconds; on duty`,
    wishes: [{ make: 'no device', searchesFor: 12 * SECOND }],
  },
  {
    so: 'who comes from the berth to the wheel drives, also without a network',
    told: `${BESIDE}; sleeper; 3 hours; no network; is at the wheel; on duty; 2 minutes; drives 20 minutes; halts`,
  },
  {
    so: 'who takes the wheel drives, however late the carrier hears it',
    told: `${BESIDE}; 2 minutes; is at the wheel; on duty; 2 minutes; drives 7 minutes;
      the carrier hears that his colleague has stopped; drives 5 minutes; halts`,
  },
  {
    so: 'who taps On Duty at a stop beside his colleague drives nothing when she goes on',
    told: `${BESIDE}; sees no satellites; no network; 2 minutes; on duty; 2 minutes; drives 12 minutes; halts`,
  },
  {
    so: 'nor when the carrier had heard that she had stopped',
    told: `${BESIDE}; 7 minutes; the carrier hears that his colleague has stopped; drives 1 minute; halts; no network; on duty;
      4 minutes; drives 12 minutes; halts`,
    wishes: [{ make: 'IOSiX' }, { make: 'no device' }],
  },
  {
    so: 'nor without any network since he handed over the wheel',
    told: `has had a co-driver before; ${DRIVEN}; halts; no network; sleeper; is beside his colleague, who drives; drives 30 minutes; halts; 2 minutes; on duty;
      5 minutes; drives 12 minutes; halts`,
    wishes: EACH,
  },
  {
    so: 'nor if his app has died since he left the berth',
    told: `has had a co-driver before; ${DRIVEN}; halts; no network; sleeper; is beside his colleague, who drives; drives 30 minutes; halts;
      the app is dead for 3 minutes; 2 minutes; on duty; 5 minutes; drives 12 minutes; halts`,
  },
  {
    so: 'a driver alone who pulls up once more in the evening isn’t asked in the morning who drives',
    told: `${DRIVEN}; halts; 2 minutes; sleeper; 2 minutes; rolls at 14 km/h for 40 seconds; halts; 1 minute; looks away from his phone;
      stops the engine; 5 minutes; the phone sleeps for 9 hours; 2 minutes; on duty; 1 minute; is asked nothing`,
  },
  {
    so: 'who has answered No at one stop, and takes the wheel at the next one, is asked there, also without a network',
    told: `${BESIDE}; 7 minutes; the carrier hears that his colleague has stopped; on duty; 1 minute; no network; drives 20 minutes; halts;
      is at the wheel; 4 minutes; drives 12 minutes; halts`,
    wishes: [{ make: 'IOSiX' }, { make: 'no device' }],
  },
  {
    so: 'who forgot to leave Sleeper, and then said that he drives, isn’t asked at the next stop',
    told: `has had a co-driver before; sleeper; 3 minutes; drives 5 minutes; driving; drives 10 minutes; halts; looks away from his phone; on duty; 1 minute;
      is asked nothing`,
  },
  {
    so: 'nor who said only at that stop that he drives',
    told: `has had a co-driver before; sleeper; 3 minutes; drives 3 minutes; halts; on duty; 3 minutes; off duty; 40 minutes; looks away from his phone; on duty;
      1 minute; is asked nothing`,
  },
  {
    so: 'who leaves the question open drives nothing when his phone wakes on her road',
    told: `${BESIDE}; 7 minutes; the carrier hears that his colleague has stopped; looks away from his phone; on duty; 2 minutes;
      the phone sleeps for 40 minutes, and he sets off after 33 minutes; drives 3 minutes; is beside his colleague, who drives;
      drives 15 minutes; halts`,
  },
  {
    so: 'nor if he leaves the question open',
    told: `${BESIDE}; 7 minutes; the carrier hears that his colleague has stopped; looks away from his phone; on duty; drives 2 minutes;
      is beside his colleague, who drives; drives 15 minutes; halts`,
  },
  {
    so: 'nor if his colleague keeps her log elsewhere, so that the carrier never hears that she drives',
    told: `${DRIVEN}; halts; 1 minute; says that he is no driver; is beside his colleague, who drives;
      the carrier hears that his colleague has stopped; looks away from his phone; on duty; 4 minutes; drives 20 minutes; halts`,
  },
  {
    so: 'who can’t answer, as he drives, is driving once the carrier would know better',
    told: `${BESIDE}; 1 minute; looks away from his phone; is at the wheel; drives 5 minutes;
      the carrier hears that his colleague has stopped; drives 20 minutes; halts`,
    but: '7:14 AM-7:22 AM He drives, and his log has no driving',
  },
  {
    so: 'who takes the wheel a few minutes after he was asked at another stop is asked again',
    told: `${BESIDE}; on duty; 10 seconds; the carrier hears that his colleague has stopped; 1 minute; drives 1 minute;
      is beside his colleague, who drives; drives 3 minutes; halts; the carrier hears that his colleague has stopped; 2 minutes;
      is at the wheel; drives 12 minutes; halts`,
    // No question opens at speed. The first minutes of this drive are listed.
    but: '7:20 AM-7:24 AM He drives, and his log has no driving',
  },
  {
    so: 'who has said that he drives is driving, although his colleague’s phone takes the drive for hers',
    told: `${BESIDE}; 7 minutes; the carrier hears that his colleague has stopped; is at the wheel; on duty; 2 minutes;
      drives 1 minute; the carrier takes his colleague for the driver; drives 12 minutes; halts`,
  },
  {
    so: 'who takes the wheel at a stop, and taps nothing, drives once the carrier would know better',
    told: `${BESIDE}; 9 minutes; the carrier hears that his colleague has stopped; is at the wheel; drives 12 minutes; halts`,
    but: '7:22 AM-7:25 AM He drives, and his log has no driving',
  },
  {
    so: 'who hands over the wheel and rests beside his colleague rests on once the carrier says that she drives',
    told: `${DRIVEN}; halts; 7 minutes; off duty; 2 minutes; is beside his colleague, who drives;
      the carrier hears that his colleague has stopped; drives 4 minutes; the carrier takes his colleague for the driver;
      drives 20 minutes; halts`,
    wishes: [{ make: 'OBD-II' }],
  },
  {
    so: 'who rests off duty beside the colleague whom his papers name has none of her driving, also if his own would be detected',
    told: `his papers name his colleague; is beside his colleague, who drives; the carrier hears that his colleague has stopped;
      drives 10 minutes; halts`,
    wishes: [{ detects: true }],
  },
  {
    so: 'who leaves a yard while his phone sleeps has no yard move on the road',
    told: `${IN_YARD}; the phone sleeps while he stands 5, drives 40 and stands 10 minutes; 20 minutes`,
  },
  {
    so: 'nor if his app was killed in the yard',
    told: `${IN_YARD}; the app is dead while he stands 5, drives 40 and stands 10 minutes; 20 minutes`,
  },
  {
    so: 'who makes Off Duty of his running duty rests, however long he looks at the page',
    told: 'on duty; 20 minutes; makes off duty of his running duty, after 100 seconds; 60 minutes',
  },
  {
    so: 'who has forgotten On Duty, and enters it up to now, is at work',
    told: '1 hour; makes on duty of the last 30 minutes, after 30 seconds; 2 minutes; drives 12 minutes; halts',
  },
  {
    so: 'who drove when his app died is asked for Driving first',
    told: `${DRIVEN}; looks away from his phone; the app is dead for 40 minutes; drives 5 minutes; halts; 2 minutes;
      is asked what he did, and Driving stands out; looks at his phone; 1 minute`,
    wishes: [{ make: 'no device' }],
  },
  {
    so: 'who drove when his app died twice is asked about the first time alone, and then about the second',
    told: `${DRIVEN}; looks away from his phone; the app is dead for 40 minutes; drives 10 minutes; the app is dead for 30 minutes;
      drives 5 minutes; halts; 2 minutes; is asked what he did from 7:12 AM to 7:51 AM; looks at his phone; 1 minute`,
    wishes: [{ make: 'no device' }],
  },
  {
    so: 'and his answer about the first time doesn’t end the rest that is assumed of the second',
    told: `${DRIVEN}; the app is dead for 30 minutes; drives 8 minutes; the app is dead for 70 minutes, and he arrives after 60 minutes;
      6 minutes`,
    wishes: [{ make: 'no device' }],
  },
  {
    so: 'who drove when his battery ended, and charged it over night, is asked, and no answer is proposed',
    told: `${DRIVEN}; looks away from his phone; the app is dead for 10 hours, and he arrives after 90 minutes; 3 minutes;
      is asked what he did, and no button stands out; looks at his phone; 1 minute`,
    wishes: [{ make: 'USB' }],
  },
  {
    so: 'who set off from a dock while his phone slept is asked for Driving first',
    told: `on duty; 5 minutes; looks away from his phone; the phone sleeps for 40 minutes, and he sets off after 10 minutes;
      drives 6 minutes; halts; 2 minutes; is asked what he did, and Driving stands out; looks at his phone; 1 minute`,
    wishes: [{ make: 'no device' }],
  },
  {
    so: 'who worked before his app was dead for long is asked, and no answer is proposed: a colleague may hold the tablet',
    told: `on duty; 19 minutes; looks away from his phone; the app is dead for 89 minutes; 3 minutes;
      is asked what he did, and no button stands out; looks at his phone; 1 minute`,
  },
  {
    so: 'who is at a dock while no app runs, and drives off as he opens it, is asked nothing',
    told: `on duty; 20 minutes; looks away from his phone; the app is dead for 30 minutes; 20 seconds; drives 5 minutes; halts; 2 minutes;
      is asked nothing`,
    wishes: [{ make: 'OBD-II' }, { make: 'no device' }],
  },
  {
    so: 'who drove from dock to dock while his phone slept is asked for Driving first',
    told: `${DRIVEN}; halts; 20 minutes; looks away from his phone; the phone sleeps while he stands 5, drives 40 and stands 10 minutes; 2 minutes;
      is asked what he did, and Driving stands out; looks at his phone; 1 minute`,
    wishes: [{ make: 'OBD-II' }],
  },
  {
    so: 'and about all of it, also if his phone woke for half a minute on the road',
    told: `${DRIVEN}; halts; 20 minutes; the phone sleeps for 30 minutes, and he sets off after 10 minutes; 35 seconds;
      the phone sleeps for 25 minutes, and he arrives after 15 minutes; 3 minutes`,
    wishes: [{ make: 'OBD-II' }],
  },
  {
    so: 'who has driven with a phone that he then lost is asked for Driving first',
    told: `on duty; 20 minutes; no network; 2 minutes; drives 90 minutes; halts; 2 minutes; looks away from his phone;
      loses his phone, and signs in on a new one; 3 minutes; is asked what he did, and Driving stands out;
      looks at his phone; 1 minute`,
    // One answer tells all since the carrier last heard of his work.
    but: '7:11 AM-7:20 AM His log has driving, and he drove nothing',
    wishes: [{ make: 'OBD-II' }],
  },
  {
    so: 'but not who has only worked then',
    told: `on duty; 20 minutes; off duty; 40 minutes; looks away from his phone; loses his phone, and signs in on a new one;
      3 minutes; is asked nothing`,
    wishes: [{ make: 'OBD-II' }],
  },
  {
    so: 'who lays Off Duty over the rest of his day rests',
    told: `${DRIVEN}; halts; on duty; 9 minutes; lays off duty over the rest of the day`,
  },
  {
    so: 'who taps Off Duty at speed rests a minute after the halt',
    told: `${DRIVEN}; rolls at 39 km/h for 20 seconds; off duty; halts`,
    wishes: EACH,
  },
]

// Makes one test of each pair of history and wish, so that a failure names the very device. An
// entry with `OBD-II` and `no device` gives two tests, `EACH` gives five, and `[...EACH, {
// detects: true }]` six. The list is taken out of the history and the single wish put in, as the
// title reads `$wish` from the row. The default stands in only where `wishes` is left out: an
// empty list would give no test, and the history would silently go untold.
test.each(HISTORIES.flatMap(({ wishes = [{}], ...history }) => wishes.map((wish) => ({ ...history, wish }))))(
  '$so ($wish)',
  async ({ told, but = '', wish }) => {
    // Must come before `tell`, as it silences only what is written to `console.debug` from here
    // on. The mock returns undefined and prints nothing, while the other console methods still
    // print. Nothing in this test puts the real method back, so whoever looks for debug output
    // while he studies one history has to take this line out first.
    vi.spyOn(console, 'debug').mockReturnValue()
    // The white space is part of the separator, so a history may be wrapped over several lines
    // without a step that begins with a line break. `DRIVEN` with `; the app is dead for 70
    // minutes; drives 15 minutes; halts` becomes six steps. A semicolon with no space after it
    // would leave two steps in one string, and one with a space at the very end would add an empty
    // step. If `tell` rejects, the test fails here, and neither story nor faults are printed.
    const { story, faults } = await tell(wish, told.split(/;\s+/))
    // No faults join to an empty text, which equals the default of `but`. The comparison is exact
    // and works both ways: a second fault makes the text longer and fails, and so does a known
    // fault that no longer occurs, or one whose time moves by a minute. So whoever cures the fault
    // of an entry must delete its `but` as well. The message holds the whole story and then the
    // faults, with an empty line between them; if nothing follows that line, the expected fault is
    // what didn't come.
    if (faults.join() !== but) expect.fail(['', ...story, '', ...faults].join('\n'))
  },
)
