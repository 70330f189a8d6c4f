import { hold } from './hold.ts'

hold([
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

  // Behind the row with which he took the next phone, nothing is assumed any more.
  `takes A; 20:00; all is sent; no network; sleeper; 4:00 next day; takes B; all is sent; 7:00 three days later; takes A`,

  // His phone died in the evening, and another one goes on in the morning.
  'takes A; no network; sleeper; his battery dies; 5:01 next day; takes B',
  'takes A; drives 16 minutes; 22:15; his battery dies; 22:44; takes B; 1:07 next day',

  // On the next phone he corrects what began before the duty that the first one tells.
  'takes A; 8:50; on duty; 9:14; takes B; enters sleeper 8:41-9:05; 11:00; takes A',

  // On the next phone he changes a part of the duty that the first one went on telling.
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

  // He had forgotten to go off duty in the evening, and corrects it in the morning: his night goes on behind the hours that he enters.
  `takes A; 6:00; on duty; 20:00; all is sent; no network; 6:00 next day; takes B; enters off duty for yesterday 17:00-20:30; on duty;
    9:00 next day; was off duty yesterday 20:02-24:00; was off duty today 0:00-5:59; all is sent; takes A`,

  // What he chose on the next phone in the minute in which the first one had told its last word.
  `takes B; 7:00; on duty; 7:30; takes A; 9:00; all is sent; no network; takes C; off duty; 12:00; all is sent; 20:00; takes A`,
])
