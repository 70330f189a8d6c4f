// Short histories of a phone that its driver has left behind, and comes back to.
import { hold } from './hold.ts'

hold([
  // A phone that he has left goes on telling work.
  'on duty; his phone sleeps until 7:00; has no network; signs in on his other phone; his phone sleeps until 7:30; sleeper; his phone sleeps until 12:00; signs in on his phone',
  'on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; signs in on his other phone; off duty; his phone sleeps until 20:00; signs in on his phone',
  'his phone sleeps until 20:00; on duty; his phone sleeps until 22:00; has a network; 3 minutes; has no network; his phone sleeps until 23:00; signs in on his other phone; his phone sleeps until 0:00 next day; off duty; his phone sleeps until 8:00; signs in on his phone',
  'his phone sleeps until 20:00; on duty; his phone sleeps until 21:00; has a network; 3 minutes; signs in on his other phone; off duty; has a network; 3 minutes; has no network; his phone sleeps until 6:00 next day; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; signs in on his other phone; his phone sleeps until 13:00; signs in on his phone',
  'his phone sleeps until 21:00; sleeper; signs in on his other phone; his phone sleeps until 23:40; on duty; his phone sleeps until 23:50; the app dies; 30 minutes; looks at the phone; 0:25 next day; his phone sleeps until 7:20; signs in on his phone',
  'his phone sleeps until 21:00; sleeper; his phone sleeps until 22:10; has no network; signs in on his other phone; his phone sleeps until 22:40; on duty; his phone sleeps until 23:20; signs in on his tablet in Eastern time; his phone sleeps until 7:20 next day; signs in on his phone; his phone sleeps until 9:00; signs in on his other phone',
  'on duty; his phone sleeps until 9:00; has no network; signs in on his other phone; his phone sleeps until 20:00; sleeper; his phone sleeps until 2:00 next day; off duty; has a network; 2 minutes; signs out; 6:00; signs in on his phone',
  'his phone sleeps until 11:30; on duty; his phone sleeps until 11:39; signs in on his other phone; his phone sleeps until 18:06; signs in on his tablet; has a network; 3 minutes; has no network; his phone sleeps until 22:00; signs in on his phone; his phone sleeps until 8:00 next day; signs in on his other phone; signs in on his tablet',
  'has no network; his phone sleeps until 7:00; on duty; his phone sleeps until 8:50; signs in on his other phone; sleeper; his phone sleeps until 12:00; drives to the mill; on duty; his phone sleeps until 21:42; the app dies; 21:58; signs in on his phone',
  'signs in on his other phone; his phone sleeps until 7:00; on duty; his phone sleeps until 7:30; has a network; 3 minutes; has no network; his phone sleeps until 8:00; lends his phone to Renee for 420 minutes; signs in on his phone; 15:10; signs in on his other phone',
  'his phone sleeps until 19:00; on duty; his phone sleeps until 19:30; has a network; 3 minutes; has no network; his phone sleeps until 0:00 next day; signs in on his other phone; his phone sleeps until 2:00; his phone sleeps until 3:00; off duty; has a network; 2 minutes; signs out; signs in on his phone',
  'on duty; has a network; 3 minutes; has no network; his phone sleeps until 9:00; signs in on his other phone; his phone sleeps until 10:00; signs in on his phone; has a network; 3 minutes; has no network; on duty; his phone sleeps until 12:00; his phone sleeps until 13:00; signs in on his other phone; 13:10; signs in on his phone',

  // He taps the duty that his phone shows, and goes on with it over midnight.
  'his phone sleeps until 14:00; on duty; his phone sleeps until 22:03; on duty; his phone sleeps until 11:15 next day; signs in on his other phone; his phone sleeps until 15:20; signs in on his phone; signs in on his other phone',
  'his phone sleeps until 7:00; on duty; has a network; 3 minutes; has no network; his phone sleeps until 9:00; on duty; his phone sleeps until 17:00; signs in on his other phone; his phone sleeps until 8:00 next day; certifies yesterday; his phone sleeps until 9:00; signs in on his phone; was off duty yesterday 7:01-9:00',

  // He signs a day without a network, and adds work to it on his next phone.
  'his phone sleeps until 9:00; on duty; his phone sleeps until 11:00; off duty; his phone sleeps until 7:00 next day; has a network; 3 minutes; has no network; certifies yesterday; signs in on his other phone; enters on duty for yesterday 12:00-13:00; has a network; 3 minutes; signs in on his phone; his phone sleeps until 8:00',

  // He taps the duty that his old phone still shows.
  'on duty; has no network; his phone sleeps until 8:00; signs in on his other phone; sleeper; his phone sleeps until 10:00; goes on with his phone; on duty; signs in anew; drives to the mill; on duty',

  // Of two taps within a minute, the carrier has heard the first.
  'his phone sleeps until 7:00; sleeper; has no network; on duty; his phone sleeps until 9:00; sleeper; his phone sleeps until 12:00; signs in on his other phone; his phone sleeps until 13:00; signs in on his phone',
  'his phone sleeps until 7:00; on duty; has no network; off duty; his phone sleeps until 12:00; his office notes something today at 0:05; has a network; 3 minutes',

  // The answer to his phone's last upload got lost, and another one asks for the carrier's log.
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; no answer comes to his log; his phone sleeps until 12:00; his phone sends today again; the carrier takes no log; his phone sleeps until 13:00; his phone sends today again; has no network; his phone sleeps until 15:00; signs in on his other phone; his phone sleeps until 17:00; signs in on his phone',

  // Several phones tell the same hours.
  'his phone sleeps until 7:00; has a network; 3 minutes; has no network; signs in on his other phone; his phone sleeps until 12:00; goes on with his phone; on duty; his phone sleeps until 12:10',
  'his phone sleeps until 11:00; signs in on his other phone; his phone sleeps until 12:00; has no network; his phone sleeps until 6:44 next day; sleeper; his phone sleeps until 14:57; signs in on his tablet; his phone sleeps until 20:00',
  'his phone sleeps until 7:00; has a network; 3 minutes; has no network; signs in on his other phone; his phone sleeps until 8:00; goes on with his phone; on duty; his phone sleeps until 11:00; off duty; his phone sleeps until 11:10; goes on with his other phone; his phone sleeps until 12:00; sleeper; his phone sleeps until 20:00; signs in on his phone',
  'his phone sleeps until 7:00; has a network; 3 minutes; signs in on his other phone; has no network; his phone sleeps until 8:00; signs in on his tablet; on duty; his phone sleeps until 11:00; off duty; his phone sleeps until 11:10; has a network; 3 minutes; goes on with his other phone; on duty; his phone sleeps until 13:00; signs in on his tablet',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; off duty; his phone sleeps until 10:00; has a network; 3 minutes; has no network; enters off duty for today 7:30-8:00; signs in on his other phone; enters sleeper for today 7:15-8:30; his phone sleeps until 11:00; signs in on his phone',

  // He goes on with his first phone, which knows nothing of that work. The rest until then is the last thing that it assumed.
  'his phone sleeps until 7:00; has a network; 3 minutes; has no network; signs in on his other phone; his phone sleeps until 8:00; on duty; his phone sleeps until 10:00; has a network; 3 minutes; has no network; his phone sleeps until 12:00; goes on with his phone; on duty; his phone sleeps until 12:12; signs in anew; 12:20; signs in on his other phone',

  // He ends there the work that it still tells.
  'his phone sleeps until 7:00; on duty; his phone sleeps until 7:10; has a network; 3 minutes; has no network; signs in on his other phone; his phone sleeps until 10:00; has a network; 3 minutes; has no network; his phone sleeps until 12:00; goes on with his phone; off duty; his phone sleeps until 12:40; his phone sleeps until 13:10; signs in anew; has a network; 3 minutes; 13:20; signs in on his other phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 7:10; has a network; 3 minutes; has no network; signs in on his other phone; his phone sleeps until 12:00; goes on with his phone; off duty; his phone sleeps until 12:10',

  // He comes back to a phone that was dead while he worked with another one.
  'his phone sleeps until 7:02; on duty; his phone sleeps until 7:12; signs in on his other phone; 7:18; his phone has no power; his phone sleeps until 10:15; off duty; 10:20; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; signs in on his other phone; 9:02; has a network; 3 minutes; has no network; his phone sleeps until 12:30; signs in on his phone; his phone sleeps until 13:00; adds a yard move today at 7:30-8:00; has a network; 3 minutes; his phone sleeps until 14:00; signs in on his other phone',

  // The carrier refuses what he had left on, and has duties that begin like that.
  'his phone sleeps until 17:00; on duty; his phone sleeps until 17:24; signs in on his other phone; off duty; his phone sleeps until 23:56; on duty; his phone sleeps until 1:26 next day; off duty; his phone sleeps until 5:00; signs in on his phone',

  // Left behind on duty, it goes on telling that.
  'his phone sleeps until 17:00; on duty; has no network; signs in on his other phone; off duty; has a network; 3 minutes; his phone sleeps until 7:10 in 2 days; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 10:30; signs in on his other phone; his phone sleeps until 0:00 next day; sleeper; his phone sleeps until 5:30; signs in on his phone',
  'his phone sleeps until 17:00; on duty; has no network; signs in on his other phone; off duty; his phone sleeps until 8:00 next day; gets out; gets into Truck 124; takes Truck 124 by the manifest; on duty; his phone sleeps until 9:00; off duty; his phone sleeps until 10:00; signs in on his phone',

  // So does one that has slept for days.
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 3 minutes; has no network; signs in on his other phone; sleeper; has a network; 3 minutes; has no network; his phone sleeps until 10:00 in 3 days; signs in on his phone',

  // His next phone asks about the time until now, most of which was work. Then he rested, which the last one knows.
  'on duty; 7 minutes; drives to the store; has no network; 6 minutes; the phone sleeps; 24 minutes; looks at the phone; off duty; 26 minutes; signs in on his other phone; 21 minutes; signs in on his phone; on duty',
])
