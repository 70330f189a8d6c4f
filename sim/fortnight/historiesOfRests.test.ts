// Short histories of what nobody has said: a phone that has heard nothing for a while tells a rest, until another one knows better.
import { hold } from './hold.ts'

hold([
  // Work without a network, and the next phone assumes a rest.
  'has no network; his phone sleeps until 7:00; on duty; his phone sleeps until 10:00; off duty; his phone sleeps until 12:00; signs in on his other phone',
  'has no network; on duty; his phone sleeps until 7:00; drives to the mill; on duty; his phone sleeps until 9:00; signs in on his other phone',
  'on duty; his phone sleeps until 7:00; has a network; 3 minutes; has no network; off duty; his phone sleeps until 10:00; signs in on his other phone',
  'his phone sleeps until 9:00; signs in on his other phone; has no network; his phone sleeps until 11:00; on duty; his phone sleeps until 12:00; signs in on his tablet; sleeper; his phone sleeps until 20:00',
  'sleeper; has a network; 3 minutes; has no network; his phone sleeps until 17:00 next day; on duty; his phone sleeps until 8:00 next day; his phone sleeps until 8:50; signs in on his other phone; his phone sleeps until 12:00; signs in on his phone',
  'his phone sleeps until 12:00; on duty; his phone sleeps until 16:28; has a network; 3 minutes; has no network; sleeper; his phone sleeps until 18:03; signs in on his other phone; his phone sleeps until 23:00; signs in on his phone',
  'his phone sleeps until 17:00; on duty; his phone sleeps until 22:50; has a network; 3 minutes; has no network; his phone sleeps until 0:11 next day; signs in on his other phone; his phone sleeps until 8:00; his office makes on duty of yesterday 0:05; signs in on his phone',
  'on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; signs in on his other phone; off duty; his phone sleeps until 12:00; has a network; 3 minutes; his office makes sleeper of today 9:10; his phone sleeps until 15:00; has a network; 3 minutes; his phone sleeps until 20:00; has a network; 3 minutes; signs in on his phone',

  // Behind the row with which he took the next phone, nothing is assumed any more.
  'his phone sleeps until 20:00; has a network; 3 minutes; has no network; sleeper; his phone sleeps until 4:00 next day; signs in on his other phone; has a network; 3 minutes; his phone sleeps until 7:00 in 2 days; signs in on his phone',

  // His phone died in the evening, and another one goes on in the morning.
  'has no network; sleeper; the app dies; 5:01 next day; signs in on his other phone; signs in on his phone',
  'drives to the mill; on duty; his phone sleeps until 22:15; the app dies; 22:44; signs in on his other phone; his phone sleeps until 1:07 next day',

  // On the next phone he corrects what began before the duty that the first one tells.
  'his phone sleeps until 8:50; on duty; his phone sleeps until 9:14; signs in on his other phone; enters sleeper for today 8:41-9:05; his phone sleeps until 11:00; signs in on his phone',

  // On the next phone he changes a part of the duty that the first one went on telling.
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 20:00; signs in on his other phone; his phone sleeps until 21:00; adds waiting time today at 7:30-8:00; has a network; 3 minutes; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 8:00; signs in on his other phone; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 12:30; signs in on his phone; his phone sleeps until 13:00; adds a drive today at 8:30-8:40; has a network; 3 minutes; his phone sleeps until 14:00; signs in on his other phone',

  // Or in the rest that this one assumed until he took it.
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 16:00; signs in on his other phone; adds a drive today at 10:00-10:30; has a network; 3 minutes; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 16:00; signs in on his other phone; adds a drive today at 8:50-9:30; has a network; 3 minutes; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 16:00; signs in on his other phone; adds waiting time today at 10:00-10:30; has a network; 3 minutes; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 16:00; signs in on his other phone; enters sleeper for today 8:50-9:30; has a network; 3 minutes; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 16:00; signs in on his other phone; enters off duty for today 8:50-9:30; has a network; 3 minutes; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 3:00 next day; signs in on his other phone; adds waiting time yesterday at 10:00-10:30; has a network; 3 minutes; signs in on his phone',

  // He had forgotten to go off duty in the evening, and corrects it in the morning: his night goes on behind the hours that he enters.
  '6:00; on duty; his phone sleeps until 20:00; has a network; 3 minutes; has no network; his phone sleeps until 6:00 next day; signs in on his other phone; enters off duty for yesterday 17:00-20:30; on duty; his phone sleeps until 9:00; has a network; 3 minutes; signs in on his phone; was off duty yesterday 20:02-24:00; was off duty today 0:00-6:00',

  // What he chose on the next phone in the minute in which the first one had told its last word.
  'his phone sleeps until 7:00; on duty; his phone sleeps until 7:30; signs in on his other phone; his phone sleeps until 9:00; has a network; 3 minutes; has no network; signs in on his tablet; off duty; his phone sleeps until 12:00; has a network; 3 minutes; his phone sleeps until 20:00; signs in on his other phone',

  // Work without a network, and the next phone assumes a rest.
  'has no network; on duty; his phone sleeps until 8:00; signs in on his other phone; has no network; his phone sleeps until 9:00; on duty; his phone sleeps until 11:00; the carrier gives no log; signs in on his tablet; his phone sleeps until 20:00; sleeper; his phone sleeps until 23:00',

  // What nobody has said yields to what he says, signs or has recorded.
  '6:00; on duty; his phone sleeps until 17:00; has a network; 3 minutes; has no network; his phone sleeps until 6:00 next day; signs in on his other phone; certifies yesterday; on duty; has a network; 3 minutes; his phone sleeps until 6:30; signs in on his phone; was off duty yesterday 17:01-24:00; was off duty today 0:00-6:00',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 12:00; signs in on his other phone; enters off duty for today 9:02-10:00; has a network; 3 minutes; signs in on his phone',
  '6:00; on duty; his phone sleeps until 20:00; has a network; 3 minutes; has no network; his phone sleeps until 6:00 next day; signs in on his other phone; enters sleeper for yesterday 17:00-20:02; on duty; his phone sleeps until 9:00; has a network; 3 minutes; signs in on his phone; was off duty yesterday 20:02-24:00; was off duty today 0:00-6:00',
  'his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 10:00; on duty; his phone sleeps until 17:00; signs in on his other phone; enters off duty for today 10:00-12:00; has a network; 3 minutes; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 10:00; has a network; 3 minutes; has no network; his phone sleeps until 17:00; signs in on his other phone; enters off duty for today 10:05-12:00; has a network; 3 minutes; signs in on his phone',

  // How long he was away counts from the last word of his first phone, also if that is heard later.
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 12:01; the app dies; 12:31; signs in on his other phone; has a network; 3 minutes; his phone sleeps until 13:00; signs in on his phone',

  // A note says nothing of the duty that it stands at.
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 11:05; signs in on his other phone; has a network; 3 minutes; his office notes something today at 10:00; has a network; 3 minutes; signs in on his phone',

  // The next phone has what he saw on the first one.
  '6:00; on duty; his phone sleeps until 8:30; looks at the phone; 5 minutes; signs in on his other phone',

  // more that a rest behind an entry is only assumed.
  '6:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his phone sleeps until 12:00; signs in on his other phone; 12:10; on duty; his phone sleeps until 13:00; has a network; 3 minutes; signs in on his phone',

  // A drive comes back into a day that he had signed elsewhere.
  'his phone sleeps until 9:00; on duty; his phone sleeps until 15:00; off duty; has a network; 3 minutes; has no network; his phone sleeps until 20:00; drives to the scales; on duty; off duty; his phone sleeps until 7:00 next day; signs in on his other phone; certifies yesterday; has a network; 3 minutes; signs in on his phone',

  // The next day begins where he slept, though the log of that evening is closed.
  'on duty; 3 minutes; 18:00; off duty; 7:00 next day; on duty; drives to the mill; 8 minutes; off duty; 3 minutes; certifies today; signs out; 7:00 next day; signs in; 5 minutes',
])
