// Short histories of an office that changes a log meanwhile.
import { hold } from './hold.ts'

// Hands `hold` histories in which the office, another phone or a lost answer changes a driver's
// log while he goes on with it. They are bare strings, without the sentence, device and names that
// the odometer histories carry, so the comment above a group tells what its strings are about. The
// steps run from left to right and set the clock, the network, the phone in use and the office's
// changes. What the office or a second phone can know depends on whether a network came before it,
// so the order of these steps is the point of a history.
hold([
  // The office changes what it has seen, and nothing else.
  'his phone sleeps until 7:00; on duty; his phone sleeps until 8:30; has a network; 3 minutes; his office notes something today at 0:05; adds a drive today at 7:30-8:00; enters a inspection; enters a fuel',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 7:30; has a network; 3 minutes; his office notes something today at 0:05; has no network; drives to the mill; on duty',
  'his phone sleeps until 9:00; no answer comes to his log; drives to the mill; on duty; his phone sleeps until 9:22; his office makes on duty of today 9:05',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; off duty; his phone sleeps until 10:00; has a network; 3 minutes; his office makes off duty of today 7:05; his phone sends today again; has a network; 3 minutes; the carrier takes no log; enters on duty for today 7:00-8:00; his phone sends today again',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 8:00; off duty; his phone sleeps until 9:00; has a network; 3 minutes; his office makes sleeper of today 7:05; his phone sends today again, and dies before it has stored the answer',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 8:00; off duty; his phone sleeps until 9:00; has a network; 3 minutes; his office makes sleeper of today 7:05; his phone sends today again, and is too full for the answer',

  // A signature stands under what he signed.
  'his phone sleeps until 7:00 next day; certifies yesterday; has a network; 3 minutes; his office makes on duty of yesterday 0:05',
  'his phone sleeps until 7:00 next day; certifies yesterday; has a network; 3 minutes; his office makes on duty of yesterday 0:05; no answer comes to his log; his phone sends yesterday again',
  'his phone sleeps until 7:00 next day; has a network; 3 minutes; his office makes on duty of yesterday 0:05; signs in on his other phone; certifies yesterday',
  'his phone sleeps until 7:00 next day; has a network; 3 minutes; his office notes something yesterday at 0:05; his phone sends yesterday again; has a network; 3 minutes; certifies yesterday; has a network; 3 minutes; his office notes something yesterday at 0:05',
  'his phone sleeps until 7:00 next day; certifies yesterday; has a network; 3 minutes; signs in on his other phone; his phone sleeps until 8:00; his office makes sleeper of yesterday 0:05; signs in on his phone',
  'his phone sleeps until 7:00 next day; certifies yesterday; has a network; 3 minutes; signs in on his other phone; takes back his signature of yesterday; has a network; 3 minutes; signs in on his phone',
  'his phone sleeps until 7:00 next day; certifies yesterday; has a network; 3 minutes; has no network; takes back his signature of yesterday; signs in on his other phone; signs in on his phone',
  'his phone sleeps until 9:00; drives to the mill; on duty; his phone sleeps until 7:00 next day; certifies yesterday; his phone forgets most of yesterday; his phone sends yesterday again',
  'his phone sleeps until 9:00; drives to the mill; on duty; his phone sleeps until 7:00 next day; his phone forgets most of yesterday; his phone sends yesterday again',
  'his phone sleeps until 9:00; drives to the mill; on duty; his phone sleeps until 7:00 next day; his phone forgets most of yesterday; his phone sends yesterday again, and dies before it has stored the answer',
  'his phone sleeps until 9:00; drives to the mill; on duty; his phone sleeps until 7:00 next day; his phone forgets yesterday; his phone sleeps until 9:00',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:10; drives to the mill; on duty; his phone sleeps until 7:00 next day; his phone forgets most of yesterday; off duty; has a network; 2 minutes; signs out; signs in',
  'his phone sleeps until 10:00 next day; enters a inspection; his phone sleeps until 7:00 next day; his phone forgets yesterday; his phone sleeps until 9:00',
  'his phone sleeps until 21:00; sleeper; his phone sleeps until 5:00 next day; on duty; his phone sleeps until 9:00; off duty; his phone sleeps until 10:00 next day; his phone forgets most of yesterday; signs in on his other phone; signs in on his phone',
  'his phone sleeps until 14:00; on duty; his phone sleeps until 16:00; has a network; 3 minutes; has no network; his phone sleeps until 8:00 next day; signs in on his other phone; has a network; 3 minutes; his office makes off duty of yesterday 0:05; certifies yesterday; has a network; 3 minutes; his phone sleeps until 9:00; signs in on his phone; was off duty yesterday 16:01-24:00; was off duty today 0:00-8:00',

  // His signature of yesterday says nothing against what the office has made of today.
  'his phone sleeps until 16:35; signs in on his other phone; his phone sleeps until 20:00; his office makes sleeper of today 0:05; certifies yesterday',

  // The first phone has missed an answer, and thinks that the office has changed the day since he signed it elsewhere.
  'his phone sleeps until 9:02; no answer comes to his log; sleeper; his phone sleeps until 9:46; signs in on his other phone; his phone sleeps until 15:36; on duty; his phone sleeps until 15:48; his office makes off duty of today 0:05; his phone sleeps until 1:00 next day; certifies yesterday; has a network; 3 minutes; signs in on his phone',

  // He had signed it without a network, and says more of it on the next phone.
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; has no network; certifies yesterday; signs in on his other phone; adds waiting time yesterday at 7:30-8:00; certifies yesterday; has a network; 3 minutes; signs in on his phone',

  // What this one assumes behind the office's change isn't the office's.
  'on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; signs in on his other phone; off duty; his phone sleeps until 12:00; has a network; 3 minutes; his office makes sleeper of today 9:10; his phone sleeps until 20:00; signs in on his phone',
  'his phone sleeps until 20:00; has no network; sleeper; his phone sleeps until 7:00 in 3 days; signs in on his other phone; his phone sleeps until 8:00; signs in on his phone',

  // The office changes what goes on, on a phone without a network.
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; his office makes sleeper of today 7:05; his phone sleeps until 12:00; signs in on his other phone; signs in on his phone',

  // The office changes what it has seen, and nothing else.
  'his office makes off duty of yesterday 14:00; lends his phone to Renee for 90 minutes',
])
