// Short histories of drivers with several phones, or with an office that changes their logs. Whatever happens, the logs tell
// in the end what each driver did.
import { expect, test, vi } from 'vitest'
import { todayMidnight } from '../../src/core/time/clock.ts'
import { settle } from './run.ts'
import { tell } from './steps.ts'

/** For too long, and all of it is sent. */
const WORKED = 'takes A; on duty; 21:00; drives 20 minutes; off duty; 7:00 next day; all is sent'

const HISTORIES = [
  // Ordinary days with a tablet and a phone of his own.
  `takes A; 6:00; on duty; 6:30; drives 20 minutes; 12:00; off duty; 12:40; on duty; 17:00; off duty;
    6:00 next day; takes B; on duty; 12:00 next day; takes A`,
  `takes A; 6:00; on duty; 17:00; off duty; all is sent; 6:00 next day; takes B; signs yesterday; on duty;
    17:00 next day; off duty; all is sent; 6:00 the day after; takes A`,
  `takes A; 7:00; on duty; 9:00; all is sent; his battery dies; 9:20; takes B; 12:00; off duty; all is sent;
    13:00; takes A`,
  `takes A; 7:00; on duty; all is sent; no network; 7:30; drives 25 minutes; 8:20; takes B; all is sent; 12:00;
    takes A`,
  `takes A; 20:00; sleeper; all is sent; 22:00; takes B; 6:00 next day; on duty; 8:00 next day; takes A;
    8:10 next day; off duty`,
  `takes A; 7:00; on duty; 9:00; off duty; 10:00; all is sent; takes B; enters on duty 9:00-9:30; all is sent;
    12:00; takes A; enters sleeper 10:00-11:00`,
  `takes A; 7:00; on duty; inspects; 8:00; drives 20 minutes; all is sent; takes B; fuels; 9:00; off duty; 12:00;
    takes A`,
  `takes A; 7:00; on duty; 9:00; off duty; 10:00; all is sent; takes B;
    the office notes something on what he did today at 8:00; enters the odometer of today 7:10; 12:00; takes A`,
  `takes A; 6:00; on duty; 14:00; off duty; all is sent; 6:00 next day; takes B;
    the office turns the on duty of yesterday into sleeper; signs yesterday; 8:00 next day; takes A`,
  `takes A; 6:00; on duty; 14:00; off duty; signs out; Renee works on A until 22:00; 6:00 next day; takes B;
    on duty; 9:00 next day; signs out; takes A; on duty`,
  `takes A; 6:00; on duty; 10:00; all is sent; no network; drives 25 minutes; 10:40; off duty; 11:00; takes B;
    11:30; on duty; 17:00; off duty; 6:00 next day; takes A; signs yesterday; takes B`,
  `takes A; 6:00; on duty; 12:00; off duty; all is sent; takes B; 12:30; on duty; no network; 16:00; off duty;
    16:10; takes A; 16:20; all is sent; takes B`,
  `takes A; 7:00; on duty; 8:00; all is sent; no network; 10:00; takes B; 10:10; takes A; 10:20; off duty; 14:00;
    takes B`,
  `takes A; 6:00; on duty; 17:00; all is sent; his battery dies; 6:00 next day; takes B; signs yesterday; on duty;
    all is sent; 6:30 next day; takes A; was off duty yesterday 17:05-23:59`,

  // The office changes what it has seen, and nothing else.
  'takes A; 7:00; on duty; 8:30; all is sent; the office notes something on today; accepts a drive 7:30-8:00; inspects; fuels',
  'takes A; 7:00; on duty; 7:30; all is sent; the office notes something on today; no network; drives 20 minutes',
  'takes A; 9:00; no answers come; drives 20 minutes; 9:22; the office turns the driving into on duty',
  `takes A; 7:00; on duty; 9:00; off duty; 10:00; all is sent; the office turns the on duty into off duty; sends today again;
    all is sent; the carrier takes no log; enters on duty 7:00-8:00; sends today again`,
  `takes A; 7:00; on duty; 8:00; off duty; 9:00; all is sent; the office turns the on duty into sleeper;
    sends today again, and is killed before it can store the answer`,
  `takes A; 7:00; on duty; 8:00; off duty; 9:00; all is sent; the office turns the on duty into sleeper;
    sends today again on a full phone, and is killed before it can store the answer`,
  `takes A; the office turns the driving of yesterday into off duty; signs out; Renee works on A until 8:00; takes A`,

  // A signature stands under what he signed.
  'takes A; 7:00 next day; signs yesterday; all is sent; the office turns yesterday into on duty',
  `takes A; 7:00 next day; signs yesterday; all is sent; the office turns yesterday into on duty; no answers come;
    sends yesterday again`,
  'takes A; 7:00 next day; all is sent; the office turns yesterday into on duty; takes B; signs yesterday',
  `takes A; 7:00 next day; all is sent; the office notes something on yesterday; sends yesterday again; all is sent;
    signs yesterday; all is sent; the office notes something on yesterday`,
  `takes A; 7:00 next day; signs yesterday; all is sent; takes B; 8:00 next day; the office turns yesterday into sleeper;
    takes A`,
  `takes A; 7:00 next day; signs yesterday; all is sent; takes B; takes back his signature of yesterday; all is sent;
    takes A`,
  `takes A; 7:00 next day; signs yesterday; all is sent; no network; takes back his signature of yesterday; takes B;
    takes A`,
  `takes A; 9:00; drives 20 minutes; 7:00 next day; signs yesterday; his phone forgets most of yesterday;
    sends yesterday again`,
  'takes A; 9:00; drives 20 minutes; 7:00 next day; his phone forgets most of yesterday; sends yesterday again',
  `takes A; 9:00; drives 20 minutes; 7:00 next day; his phone forgets most of yesterday;
    sends yesterday again, and is killed before it can store the answer`,
  'takes A; 9:00; drives 20 minutes; 7:00 next day; his phone forgets yesterday; 9:00 next day',
  `takes A; 7:00; on duty; 9:10; drives 20 minutes; 7:00 next day; his phone forgets most of yesterday; signs out;
    takes A`,
  'takes A; 10:00 next day; inspects; 7:00 the day after; his phone forgets yesterday; 9:00 the day after',

  `takes A; 14:00; on duty; 16:00; all is sent; no network; 8:00 next day; takes B; all is sent;
    the office turns the off duty of yesterday into off duty; signs yesterday; all is sent; 9:00 next day; takes A`,

  // The first phone has missed an answer, and thinks that the office has changed the day since he signed it elsewhere.
  `takes A; 9:02; no answers come; sleeper; 9:46; takes C; 15:36; on duty; 15:48;
    the office turns the off duty into off duty; 1:00 next day; signs yesterday; all is sent; takes A`,

  // What happens on the way is told once.
  'takes A; 7:00; on duty; inspects; all is sent; no network; 7:20; takes B; inspects; 7:40; takes A',
  'takes A; drives 20 minutes; no network; 7:00; takes B; inspects; fuels; takes A',
  'takes A; no network; fuels; takes B',
  'takes A; 7:00; no network; inspects; the carrier takes his log and no trailer; takes B; 7:20; takes A',

  // He had signed it without a network, and says more of it on the next phone.
  `takes A; 7:00; on duty; 9:00; off duty; 7:00 next day; all is sent; no network; signs yesterday; takes B;
    waits yesterday 7:30-8:00; signs yesterday; all is sent; takes A`,

  // Another home terminal.
  'takes A; 22:40; drives 50 minutes; 7:00 next day; signs out; takes A in Eastern time; 7:30 next day',
  'takes A; 7:00 next day; signs yesterday; takes B in Eastern time; 7:30 next day',
  'takes A in Eastern time; 12:59; on duty; 23:56; all is sent; 13:53 next day; takes B; on duty; takes A',

  // He comes back to a phone, or doesn't.
  'takes A; 20:00; sleeper; 20:10; signs out; 6:00 next day; takes A',
  'takes A; 20:00; sleeper; signs out; Renee works on A until 23:00; 6:00 next day; takes A',
  'takes A; 18:02; on duty; 18:33; loses it; 6:30 next day; takes B',
  'takes A; 7:00; takes B; on duty; 9:00; all is sent; loses it; 13:00; takes A',
  'takes A; sleeper; 7:00; takes B; on duty; 9:00; all is sent; loses it; 13:00; takes A at the second try',
  `takes A; 7:00; on duty; 21:00; takes B; 8:17 next day; on duty; 8:21 next day; loses it; 13:00 next day;
    takes A at the second try`,
  `takes A; 16:00; on duty; all is sent; no network; takes B; 18:00; all is sent; loses it; 7:00 next day; takes A`,

  // Work without a network, and the next phone assumes a rest.
  'takes A; no network; 7:00; on duty; 10:00; off duty; 12:00; takes B',
  'takes A; no network; on duty; 7:00; drives 20 minutes; 9:00; takes B',
  'takes A; on duty; 7:00; all is sent; no network; off duty; 10:00; takes B',
  'takes A; no network; on duty; 8:00; takes B; no network; 9:00; on duty; 11:00; takes C, which gets no log until 23:00, and sleeps from 20:00 on',
  'takes A; 9:00; takes B; no network; 11:00; on duty; 12:00; takes C; sleeper; 20:00',
  `takes A; sleeper; all is sent; no network; 17:00 next day; on duty; 8:00 the day after; 8:50 the day after; takes B;
    12:00 the day after; takes A`,

  'takes A; 12:00; on duty; 16:28; all is sent; no network; sleeper; 18:03; takes B; 23:00; takes A',
  `takes A; 17:00; on duty; 22:50; all is sent; no network; 0:11 next day; takes B; 8:00 next day;
    the office turns the off duty of yesterday into on duty; takes A`,
  `takes A; on duty; 9:00; all is sent; no network; takes B; off duty; 12:00; all is sent;
    the office turns the off duty into sleeper; 15:00; all is sent; 20:00; all is sent; takes A`,

  // What this one assumes behind the office's change isn't the office's.
  `takes A; on duty; 9:00; all is sent; no network; takes B; off duty; 12:00; all is sent;
    the office turns the off duty into sleeper; 20:00; takes A`,

  'takes A; 20:00; no network; sleeper; 7:00 three days later; takes B; 8:00 three days later; takes A',

  // A phone that he has left goes on telling work.
  'takes A; on duty; 7:00; no network; takes B; 7:30; sleeper; 12:00; takes A',
  'takes A; on duty; 9:00; all is sent; no network; takes B; off duty; 20:00; takes A',
  `takes A; 20:00; on duty; 22:00; all is sent; no network; 23:00; takes B; 0:00 next day; off duty; 8:00 next day; takes A`,
  `takes A; 20:00; on duty; 21:00; all is sent; takes B; off duty; all is sent; no network; 6:00 next day; takes A`,
  'takes A; 7:00; on duty; 9:00; takes B at the second try; 13:00; takes A',
  `takes A; 21:00; sleeper; takes B; 23:40; on duty; 23:50; his app is dead for half an hour; 0:25 next day;
    7:20 next day; takes A`,
  `takes A; 21:00; sleeper; 22:10; no network; takes B; 22:40; on duty; 23:20; takes C in Eastern time; 7:20 next day; takes A;
    9:00 next day; takes B`,
  'takes A; on duty; 9:00; no network; takes B; 20:00; sleeper; 2:00 next day; signs out; 6:00 next day; takes A',
  `takes A; 11:30; on duty; 11:39; takes B; 18:06; takes C; all is sent; no network; 22:00; takes A; 8:00 next day; takes B;
    takes C`,
  `takes A; no network; 7:00; on duty; 8:50; takes B; sleeper; 12:00; drives 14 minutes; 21:42; loses it; 21:58; takes A`,
  `takes B; takes A; 7:00; on duty; 7:30; all is sent; no network; 8:00; Renee works on B until 15:00; takes B; 15:10;
    takes A`,
  `takes A; 19:00; on duty; 19:30; all is sent; no network; 0:00 next day; takes B; 2:00 next day; 3:00 next day; signs out;
    takes A`,
  `takes A; on duty; all is sent; no network; 9:00; takes B; 10:00; takes A; all is sent; no network; on duty; 12:00; 13:00;
    takes B; 13:10; takes A`,

  // The answer to his phone's last upload got lost, and another one asks for the carrier's log.
  `takes A; 7:00; on duty; 9:00; all is sent; no answers come; 12:00; sends today again; the carrier takes no log; 13:00;
    sends today again; no network; 15:00; takes B; 17:00; takes A`,

  // Several phones tell the same hours.
  `takes A; 7:00; all is sent; no network; takes B; 12:00; goes on with A; on duty; 12:10`,
  `takes B; 11:00; takes A; 12:00; no network; 6:44 next day; sleeper; 14:57 next day; takes C; 20:00 next day`,
  `takes A; 7:00; all is sent; no network; takes B; 8:00; goes on with A; on duty; 11:00; off duty; 11:10; goes on with B;
    12:00; sleeper; 20:00; takes A`,
  `takes A; 7:00; all is sent; takes B; no network; 8:00; takes C; on duty; 11:00; off duty; 11:10; all is sent;
    goes on with B; on duty; 13:00; takes C`,
  `takes A; 7:00; on duty; 9:00; off duty; 10:00; all is sent; no network; enters off duty 7:30-8:00; takes B;
    enters sleeper 7:15-8:30; 11:00; takes A`,

  // He goes on with his first phone, which knows nothing of that work. The rest until then is the last thing that it assumed.
  `takes A; 7:00; all is sent; no network; takes B; 8:00; on duty; 10:00; all is sent; no network; 12:00; goes on with A;
    on duty; 12:12; takes A; 12:20; takes B`,
  // He ends there the work that it still tells.
  `takes A; 7:00; on duty; 7:10; all is sent; no network; takes B; 10:00; all is sent; no network; 12:00; goes on with A;
    off duty; 12:40; 13:10; takes A; all is sent; 13:20; takes B`,
  `takes A; 7:00; on duty; 7:10; all is sent; no network; takes B; 12:00; goes on with A; off duty; 12:10`,

  // Behind the row with which he took the next phone, nothing is assumed any more.
  `takes A; 20:00; all is sent; no network; sleeper; 4:00 next day; takes B; all is sent; 7:00 three days later; takes A`,

  // He corrects there what began before the duty that the first phone tells.
  'takes A; 8:50; on duty; 9:14; takes B; enters sleeper 8:41-9:05; 11:00; takes A',

  // He comes back to a phone that was dead while he worked with another one.
  `takes B; 7:02; on duty; 7:12; takes C; 7:18; the battery of B dies; 10:15; off duty; 10:20; takes B`,

  `takes A; 7:00; on duty; 9:00; all is sent; takes B; 9:02; all is sent; no network; 12:30; takes A; 13:00;
    makes today 7:30-8:00 a yard move; all is sent; 14:00; takes B`,

  // There he changes a part of the duty that the first phone went on telling.
  `takes A; 7:00; on duty; 9:00; all is sent; no network; 20:00; takes B; 21:00; waits today 7:30-8:00; all is sent; takes A`,
  `takes A; 7:00; on duty; 8:00; takes B; 9:00; all is sent; no network; 12:30; takes A; 13:00; accepts a drive 8:30-8:40;
    all is sent; 14:00; takes B`,

  // Or in the rest that this one assumed until he took it.
  ...[
    'accepts a drive 10:00-10:30',
    'accepts a drive 8:50-9:30',
    'waits today 10:00-10:30',
    'enters sleeper 8:50-9:30',
    'enters off duty 8:50-9:30',
  ].map(
    (adds) =>
      `takes A; 7:00; on duty; 9:00; all is sent; no network; 16:00; takes B; ${adds}; all is sent; takes A`,
  ),
  `takes A; 7:00; on duty; 9:00; all is sent; no network; 3:00 next day; takes B; waits yesterday 10:00-10:30; all is sent;
    takes A`,

  // What he chose there in the minute in which the first one had told its last word.
  `takes B; 7:00; on duty; 7:30; takes A; 9:00; all is sent; no network; takes C; off duty; 12:00; all is sent; 20:00; takes A`,

  // The carrier refuses what he had left on, and has duties that begin like that.
  `takes A; 17:00; on duty; 17:24; takes B; off duty; 23:56; on duty; 1:26 next day; off duty; 5:00 next day; takes A`,

  // Left behind on duty, it goes on telling that.
  `takes A; 17:00; on duty; no network; takes B; off duty; all is sent; 7:10 the day after; takes A`,
  `takes A; 7:00; on duty; 10:30; takes B; 0:00 next day; sleeper; 5:30 next day; takes A`,

  `takes A; 17:00; on duty; no network; takes B; off duty; 8:00 next day; on duty in truck 43; 9:00 next day; off duty;
    10:00 next day; takes A`,

  // He works on in the truck that he has taken with the other one.
  'takes A; 7:00; takes B; 7:10; on duty in truck 42; 8:00; takes A; 8:10; works in truck 42',

  // So does one that has slept for days.
  `takes A; 7:00; on duty; 9:00; all is sent; no network; takes B; sleeper; all is sent; no network; 10:00 three days later;
    takes A`,

  // The office changes what goes on, on a phone without a network.
  `takes A; 7:00; on duty; 9:00; all is sent; no network; the office turns the on duty into sleeper; 12:00; takes B; takes A`,

  // One phone sleeps over whole days.
  `takes A; 16:00; on duty; 17:00 the day after`,
  `takes A; 20:00; sleeper; 7:00 three days later`,

  // A clock that ran ahead has told the carrier of days to come.
  `takes A; 1:00 next day; takes B; 6:00 next day; the clocks run ahead by 69 hours; 16:00 next day; on duty; 17:00 next day;
    takes A; 17:10 next day; takes C`,
  `takes A; 7:00; on duty; 8:00; takes B; 12:00; the clocks run ahead by 1 hours; 12:10; sleeper; 7:00 three days later;
    takes A`,

  `takes A; 13:00; on duty; the clocks run ahead by 85 hours; 20:00; 14:43 next day; takes C`,
  `takes C; 12:00; takes A; 13:00; on duty; the clocks run ahead by 85 hours; Renee works on C until 15:00; 15:10; takes C`,

  `takes A; 7:00; his app is dead for half an hour; 7:35; the clocks run ahead by 67 hours; no network; takes C; 13:00;
    sleeper; 7:00 three days later`,
  'takes A; 7:00; the clocks run ahead by 67 hours; 13:00; sleeper; 7:00 three days later',

  // What he has taken back stays so.
  `takes A; 9:00; on duty; 11:00; off duty; 7:00 next day; makes yesterday 9:30-10:30 a yard move; all is sent;
    the office notes something on yesterday; makes yesterday 9:30-10:30 plain work; 7:30 next day`,
  `takes A; 9:00; on duty; 11:00; off duty; 7:00 next day; makes yesterday 9:30-10:30 a yard move; all is sent; takes B;
    makes yesterday 9:30-10:30 plain work; all is sent; takes A`,

  // So does what he corrects in the midst of a duty of the office's, which the carrier tells once more.
  `takes A; 7:00 next day; all is sent; the office turns yesterday into sleeper; takes B;
    enters on duty for yesterday 9:30-10:30`,

  // What he has added on a phone that has another home terminal's days now.
  `takes A; 9:00; on duty; 11:00; off duty; 7:00 next day; all is sent; no network; waits yesterday 9:30-10:30; takes B;
    7:30 next day; takes A in Eastern time; 8:00 next day; takes A`,

  // What he adds on two phones to the same duty.
  `takes A; 9:00; on duty; 11:00; off duty; 7:00 next day; all is sent; no network; claims 16 hours for yesterday; takes B;
    waits yesterday 9:30-10:30; all is sent; takes A`,

  // The office makes another duty of it before it has heard that.
  `takes A; 7:00; on duty; 9:00; off duty; 10:00; all is sent; no network; enters the odometer of today 7:10;
    the office turns the on duty into sleeper; all is sent`,
  'takes A; 7:00 next day; all is sent; claims 16 hours for yesterday; the office turns yesterday into on duty; 9:00 next day',

  // The first start after an update from a version that kept no copy of what phone and carrier had agreed on.
  ...[
    'the office notes something on yesterday; waits yesterday 9:30-10:30; 7:30 next day',
    'no network; waits yesterday 9:30-10:30; takes B; 7:30 next day; takes A',
  ].map((then) => `${WORKED}; his phone has never kept what they agreed on; ${then}`),

  // The office's note stands at the place that he corrects.
  `${WORKED}; the office notes something on yesterday; corrects the place of yesterday 9:00-11:00; 7:30 next day`,

  // What he adds to a duty that the carrier has heard.
  ...[
    'waits yesterday 9:30-10:30',
    'claims 16 hours for yesterday',
    'enters the odometer of yesterday 9:30',
    'explains his violation of yesterday',
  ].flatMap((adds) => [
    `${WORKED}; the office notes something on yesterday; ${adds}; 7:30 next day`,
    `${WORKED}; no network; ${adds}; takes B`,
  ]),
].map((history) => history.replaceAll(/\s+/g, ' '))

test.each(HISTORIES)('%s', async (history) => {
  vi.spyOn(console, 'debug').mockReturnValue()
  const fleet = await tell(history)
  const faults = await settle(fleet, todayMidnight())
  const told = faults.map(({ kind, text }) => `${kind}: ${text}`)
  if (told.length > 0) expect.fail(['', ...fleet.story, '', ...told].join('\n'))
})
