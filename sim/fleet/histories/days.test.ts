/*
 * Tells a driver's days step by step as he moves between his devices, and passes when nothing in
 * the logs is at fault in the end. Each string is a list of steps parted by semicolons, and hold
 * makes one test of it: tell plays the steps from left to right, then settle looks through the
 * fleet that has come of them. A single fault from settle fails the test, which prints the story
 * with the faults. The cases go from plain changes of phone to other home terminals, phones that
 * sleep over days, and clocks that run ahead.
 */
import { hold } from './hold.ts'

// The order of steps is what a case tests. In "on duty; all is sent; no network; 7:30; drives 25
// minutes; 8:20; takes B", the carrier has heard of the duty from 7:00, but the drive from 7:30 to
// 7:55 is still on A alone when he takes B. A history may wrap within its backticks, as hold turns
// each run of whitespace into one space before it names the test and tells the steps. None of
// these holds a sequence from FALSE_THEN, so with TEXTS=12 they must pass too; new wording that
// matches one would turn its test into one that has to fail.
hold([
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

  // What happens on the way is told once.
  'takes A; 7:00; on duty; inspects; all is sent; no network; 7:20; takes B; inspects; 7:40; takes A',
  'takes A; drives 20 minutes; no network; 7:00; takes B; inspects; fuels; takes A',
  'takes A; no network; fuels; takes B',
  'takes A; 7:00; no network; inspects; the carrier takes his log and no trailer; takes B; 7:20; takes A',

  // Another home terminal.
  'takes C in Eastern time; takes A; signs yesterday; Renee takes C; signs the day before yesterday',
  'takes A; 22:40; drives 50 minutes; 7:00 next day; signs out; takes A in Eastern time; 7:30 next day',
  'takes A; 7:00 next day; signs yesterday; takes B in Eastern time; 7:30 next day',
  'takes A in Eastern time; 12:59; on duty; 23:56; all is sent; 13:53 next day; takes B; on duty; takes A',

  // He works on in the truck that he has taken with the other one.
  'takes A; 7:00; takes B; 7:10; on duty in truck 42; 8:00; takes A; 8:10; works in truck 42',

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
])
