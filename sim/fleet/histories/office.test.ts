import { hold } from './hold.ts'

hold([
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
  `takes A; 21:00; sleeper; 5:00 next day; on duty; 9:00 next day; off duty; 10:00 the day after;
    his phone forgets most of yesterday; takes B; takes A`,

  `takes A; 14:00; on duty; 16:00; all is sent; no network; 8:00 next day; takes B; all is sent;
    the office turns the off duty of yesterday into off duty; signs yesterday; all is sent; 9:00 next day; takes A`,

  // His signature of yesterday says nothing against what the office has made of today.
  'takes A; 16:35; takes B; 20:00; the office turns today into sleeper; signs yesterday',

  // The first phone has missed an answer, and thinks that the office has changed the day since he signed it elsewhere.
  `takes A; 9:02; no answers come; sleeper; 9:46; takes C; 15:36; on duty; 15:48;
    the office turns the off duty into off duty; 1:00 next day; signs yesterday; all is sent; takes A`,

  // He had signed it without a network, and says more of it on the next phone.
  `takes A; 7:00; on duty; 9:00; off duty; 7:00 next day; all is sent; no network; signs yesterday; takes B;
    waits yesterday 7:30-8:00; signs yesterday; all is sent; takes A`,

  // What this one assumes behind the office's change isn't the office's.
  `takes A; on duty; 9:00; all is sent; no network; takes B; off duty; 12:00; all is sent;
    the office turns the off duty into sleeper; 20:00; takes A`,

  'takes A; 20:00; no network; sleeper; 7:00 three days later; takes B; 8:00 three days later; takes A',

  // The office changes what goes on, on a phone without a network.
  `takes A; 7:00; on duty; 9:00; all is sent; no network; the office turns the on duty into sleeper; 12:00; takes B; takes A`,
])
