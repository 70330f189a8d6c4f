import { hold } from './hold.ts'

hold([
  // He comes back to a phone, or doesn't.
  'takes A; 20:00; sleeper; 20:10; signs out; 6:00 next day; takes A',
  'takes A; 20:00; sleeper; signs out; Renee works on A until 23:00; 6:00 next day; takes A',
  'takes A; 18:02; on duty; 18:33; loses it; 6:30 next day; takes B',
  'takes A; 7:00; takes B; on duty; 9:00; all is sent; loses it; 13:00; takes A',
  'takes A; sleeper; 7:00; takes B; on duty; 9:00; all is sent; loses it; 13:00; takes A at the second try',
  `takes A; 7:00; on duty; 21:00; takes B; 8:17 next day; on duty; 8:21 next day; loses it; 13:00 next day;
    takes A at the second try`,
  `takes A; 16:00; on duty; all is sent; no network; takes B; 18:00; all is sent; loses it; 7:00 next day; takes A`,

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

  // He taps the duty that his phone shows, and goes on with it over midnight.
  'takes A; 14:00; on duty; 22:03; on duty; 11:15 next day; takes C; 15:20 next day; takes A; takes C',
  `takes A; 7:00; on duty; all is sent; no network; 9:00; on duty; 17:00; takes B; 8:00 next day; signs yesterday; 9:00 next day;
    takes A; was on duty yesterday 9:00-16:59; has been told that a day he had signed has changed`,

  // He signs a day without a network, and adds work to it on his next phone.
  `takes A; 9:00; on duty; 11:00; off duty; 7:00 next day; all is sent; no network; signs yesterday; takes B;
    enters on duty for yesterday 12:00-13:00; all is sent; takes A; 8:00 next day`,

  // He taps the duty that his old phone still shows.
  'takes A; on duty; no network; 8:00; takes B; sleeper; 10:00; goes on with A; on duty; takes A; drives 17 minutes',

  // Of two taps within a minute, the carrier has heard the first.
  'takes A; 7:00; sleeper; no network; on duty; 9:00; sleeper; 12:00; takes B; 13:00; takes A',
  'takes A; 7:00; on duty; no network; off duty; 12:00; the office notes something on today; all is sent',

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

  // He comes back to a phone that was dead while he worked with another one.
  `takes B; 7:02; on duty; 7:12; takes C; 7:18; the battery of B dies; 10:15; off duty; 10:20; takes B`,

  `takes A; 7:00; on duty; 9:00; all is sent; takes B; 9:02; all is sent; no network; 12:30; takes A; 13:00;
    makes today 7:30-8:00 a yard move; all is sent; 14:00; takes B`,

  // The carrier refuses what he had left on, and has duties that begin like that.
  `takes A; 17:00; on duty; 17:24; takes B; off duty; 23:56; on duty; 1:26 next day; off duty; 5:00 next day; takes A`,

  // Left behind on duty, it goes on telling that.
  `takes A; 17:00; on duty; no network; takes B; off duty; all is sent; 7:10 the day after; takes A`,
  `takes A; 7:00; on duty; 10:30; takes B; 0:00 next day; sleeper; 5:30 next day; takes A`,

  `takes A; 17:00; on duty; no network; takes B; off duty; 8:00 next day; on duty in truck 43; 9:00 next day; off duty;
    10:00 next day; takes A`,

  // So does one that has slept for days.
  `takes A; 7:00; on duty; 9:00; all is sent; no network; takes B; sleeper; all is sent; no network; 10:00 three days later;
    takes A`,
])
