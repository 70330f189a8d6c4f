import { hold } from './hold.ts'

hold([
  // What nobody has said yields to what he says, signs or has recorded.
  `takes A; 6:00; on duty; 17:00; all is sent; no network; 6:00 next day; takes B; signs yesterday; on duty; all is sent;
    6:30 next day; takes A; was off duty yesterday 17:02-24:00; was off duty today 0:00-5:59`,
  `takes A; 7:00; on duty; 9:00; all is sent; no network; 12:00; takes B; enters off duty 9:02-10:00; all is sent; takes A`,
  `takes A; 6:00; on duty; 20:00; all is sent; no network; 6:00 next day; takes B; enters sleeper for yesterday 17:00-20:02;
    on duty; 9:00 next day; was off duty yesterday 20:02-24:00; was off duty today 0:00-5:59; all is sent; takes A`,
  `takes A; 9:00; all is sent; no network; 10:00; on duty; 17:00; takes B; enters off duty 10:00-12:00; all is sent;
    takes A`,
  `takes A; 7:00; on duty; 10:00; all is sent; no network; 17:00; takes B; enters off duty 10:05-12:00; all is sent;
    takes A`,

  // How long he was away counts from the last word of his first phone, also if that is heard later.
  `takes A; 7:00; on duty; 9:00; all is sent; no network; 12:01; his battery dies; 12:31; takes B; all is sent; 13:00;
    takes A`,

  // A note says nothing of the duty that it stands at.
  `takes A; 7:00; on duty; 9:00; all is sent; no network; 11:05; takes B; all is sent;
    the office notes something on what he did today at 10:00; was on duty today 9:00-11:04; all is sent; takes A`,

  // The next phone has what he saw on the first one.
  'takes A; 6:00; on duty; 8:30; looks at his log; takes B; his log is right',

  // A carrier that drops who said it still has the phones tell work without a network, and a rest that he has signed. It can't be known any
  // more that a rest behind an entry is only assumed.
  ...[
    'takes A; 6:00; on duty; 9:00; all is sent; no network; 12:00; takes B; 12:10; on duty; 13:00; all is sent; takes A',
    `takes A; 6:00; on duty; 17:00; all is sent; no network; 6:00 next day; takes B; signs yesterday; on duty; all is sent;
      6:30 next day; takes A; was off duty yesterday 17:02-24:00; was off duty today 0:00-5:59`,
  ].map((history) => `the carrier keeps twelve texts; ${history}`),

  // A drive comes back into a day that he had signed elsewhere.
  `takes A; 9:00; on duty; 15:00; off duty; all is sent; no network; 20:00; drives 20 minutes; off duty; 7:00 next day;
    takes B; signs yesterday; all is sent; takes A; has been told that a day he had signed has changed`,
])
