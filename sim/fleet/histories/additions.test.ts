import { hold } from './hold.ts'

/** Dale has worked for too long, and the carrier has heard all of it. */
const WORKED = 'takes A; on duty; 21:00; drives 20 minutes; off duty; 7:00 next day; all is sent'

hold([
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

  // Another home terminal's midnight cuts the rest at which his note stands.
  'takes A; 8:49; writes a note for today 0:05; 17:23; takes C in Eastern time; 8:34 next day; takes B',
  `takes A in Eastern time; 8:00; off duty; 8:00 the day after; the office notes something on yesterday; all is sent; off duty;
    10:00 the day after; signs out; takes C`,

  // An odometer says nothing of the duty at which it stands, which the next phone has only assumed.
  `takes A; 9:00; on duty; all is sent; no network; 17:00; takes B; enters the odometer of today 9:10; all is sent;
    takes A`,

  // A row that midnight has cut off has an odometer of its own.
  `takes A; 16:58; enters sleeper for today 14:13-15:00; 20:47; 0:39 next day; enters the odometer of yesterday 22:27`,

  // What he adds to a day in the midst of a long rest.
  `takes A; 14:00; off duty; 5:00 the day after; off duty; 22:28 three days later; enters the odometer of yesterday 9:05;
    takes C`,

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
])
