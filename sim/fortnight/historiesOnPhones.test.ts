// Short histories of a driver with several phones, or who lends his own.
import { hold } from './hold.ts'

hold([
  // Ordinary days with a tablet and a phone of his own.
  '6:00; on duty; his phone sleeps until 6:30; drives to the mill; on duty; his phone sleeps until 12:00; off duty; his phone sleeps until 12:40; on duty; his phone sleeps until 17:00; off duty; his phone sleeps until 6:00 next day; signs in on his other phone; on duty; his phone sleeps until 12:00; signs in on his phone',
  '6:00; on duty; his phone sleeps until 17:00; off duty; has a network; 3 minutes; his phone sleeps until 6:00 next day; signs in on his other phone; certifies yesterday; on duty; his phone sleeps until 17:00; off duty; has a network; 3 minutes; his phone sleeps until 6:00 next day; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; has a network; 1 minutes; the app dies; 9:20; signs in on his other phone; his phone sleeps until 12:00; off duty; has a network; 3 minutes; his phone sleeps until 13:00; signs in on his phone',
  'his phone sleeps until 7:00; on duty; has a network; 3 minutes; has no network; his phone sleeps until 7:30; drives to the mill; on duty; his phone sleeps until 8:20; signs in on his other phone; has a network; 3 minutes; his phone sleeps until 12:00; signs in on his phone',
  'his phone sleeps until 20:00; sleeper; has a network; 3 minutes; his phone sleeps until 22:00; signs in on his other phone; his phone sleeps until 6:00 next day; on duty; his phone sleeps until 8:00; signs in on his phone; 8:10; off duty',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; off duty; his phone sleeps until 10:00; has a network; 3 minutes; signs in on his other phone; enters on duty for today 9:00-9:30; has a network; 3 minutes; his phone sleeps until 12:00; signs in on his phone; enters sleeper for today 10:00-11:00',
  'his phone sleeps until 7:00; on duty; enters a inspection; his phone sleeps until 8:00; drives to the mill; on duty; has a network; 3 minutes; signs in on his other phone; enters a fuel; his phone sleeps until 9:00; off duty; his phone sleeps until 12:00; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 9:00; off duty; his phone sleeps until 10:00; has a network; 3 minutes; signs in on his other phone; his office notes something today at 8:00; adds the odometer today at 7:10; his phone sleeps until 12:00; signs in on his phone',
  '6:00; on duty; his phone sleeps until 14:00; off duty; has a network; 3 minutes; his phone sleeps until 6:00 next day; signs in on his other phone; his office makes sleeper of yesterday 6:05; certifies yesterday; his phone sleeps until 8:00; signs in on his phone',
  '6:00; on duty; his phone sleeps until 14:00; off duty; off duty; has a network; 2 minutes; signs out; lends his phone to Renee for 480 minutes; his phone sleeps until 6:00 next day; signs in on his other phone; on duty; his phone sleeps until 9:00; off duty; has a network; 2 minutes; signs out; signs in on his phone; on duty',
  '6:00; on duty; his phone sleeps until 10:00; has a network; 3 minutes; has no network; drives to the mill; on duty; his phone sleeps until 10:40; off duty; his phone sleeps until 11:00; signs in on his other phone; his phone sleeps until 11:30; on duty; his phone sleeps until 17:00; off duty; his phone sleeps until 6:00 next day; signs in on his phone; certifies yesterday; signs in on his other phone',
  '6:00; on duty; his phone sleeps until 12:00; off duty; has a network; 3 minutes; signs in on his other phone; his phone sleeps until 12:30; on duty; has no network; his phone sleeps until 16:00; off duty; his phone sleeps until 16:10; signs in on his phone; 16:20; has a network; 3 minutes; signs in on his other phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 8:00; has a network; 3 minutes; has no network; his phone sleeps until 10:00; signs in on his other phone; 10:10; signs in on his phone; 10:20; off duty; his phone sleeps until 14:00; signs in on his other phone',
  '6:00; on duty; his phone sleeps until 17:00; has a network; 1 minutes; the app dies; rests without a phone; 6:00 next day; signs in on his other phone; certifies yesterday; on duty; has a network; 3 minutes; his phone sleeps until 6:30; signs in on his phone',

  // His last phone drives on without a network. The next one only assumes that he works since.
  'on duty; 3 minutes; signs in on his other phone; 3 minutes; signs in on his phone; 14 minutes; drives to the port, in traffic; has no network; 9 minutes; off duty; 3 minutes; signs in on his other phone; 38 minutes; signs in on his phone; 10 minutes',

  // He takes the next one at the port, where his log still has him at the yard.
  'on duty; 3 minutes; signs in on his other phone; 3 minutes; signs in on his phone; 14 minutes; drives to the port, in traffic; has no network; 12 minutes; signs in on his other phone; 10 minutes',

  // What happens on the way is told once.
  'his phone sleeps until 7:00; on duty; enters a inspection; has a network; 3 minutes; has no network; his phone sleeps until 7:20; signs in on his other phone; enters a inspection; his phone sleeps until 7:40; signs in on his phone',
  'drives to the mill; on duty; has no network; his phone sleeps until 7:00; signs in on his other phone; enters a inspection; enters a fuel; signs in on his phone',
  'has no network; enters a fuel; signs in on his other phone',
  'his phone sleeps until 7:00; has no network; enters a inspection; the carrier takes his log and no trailer; signs in on his other phone; his phone sleeps until 7:20; signs in on his phone',

  // Another home terminal.
  'his phone sleeps until 22:40; drives to the mill; on duty; his phone sleeps until 7:00 next day; off duty; has a network; 2 minutes; signs out; signs in in Eastern time; his phone sleeps until 7:30; signs out; signs in',
  'his phone sleeps until 7:00 next day; certifies yesterday; signs in on his other phone in Eastern time; his phone sleeps until 7:30; signs out; signs in',
  'signs out; signs in in Eastern time; his phone sleeps until 12:59; on duty; his phone sleeps until 23:56; has a network; 3 minutes; his phone sleeps until 13:53 next day; signs in on his other phone; on duty; signs in on his phone',
  // What he hadn't told of his stops goes out at its true time.
  'is sent to the store; on duty; 3 minutes; drives to the store; 12 minutes; takes his other phone; 6:00 next day; signs in on his other phone in Eastern time; 10 minutes',
  // He has certified two days since, and each stays signed.
  'signs in on his other phone in Eastern time; signs in on his phone; his phone sleeps until 6:00 next day; certifies yesterday; his phone sleeps until 6:00 next day; certifies yesterday; signs in on his other phone',

  // So does the oldest day that the carrier tells a phone of.
  'enters a load of a past day; 5 minutes; his phone sleeps until 6:00 in 10 days; signs in on his other phone in Eastern time; 5 minutes; signs in on his phone; 5 minutes',

  // He works on in the truck that he has taken with the other one.
  'his phone sleeps until 7:00; signs in on his other phone; 7:10; gets out; gets into Truck 124; takes Truck 124 by the manifest; on duty; his phone sleeps until 8:00; signs in on his phone; 8:10',
  // So he does where that one had no network, and the other phone has never heard of it.
  'on duty; 5 minutes; has no network; gets out; gets into Truck 124; takes Truck 124 by the manifest; signs in on his other phone; 10 minutes; signs in on his phone; drives to the mill; 10 minutes',

  // One phone sleeps over whole days.
  'his phone sleeps until 16:00; on duty; his phone sleeps until 17:00 in 2 days',
  'his phone sleeps until 20:00; sleeper; his phone sleeps until 7:00 in 3 days',

  // A clock that ran ahead has told the carrier of days to come.
  'his phone sleeps until 1:00 next day; signs in on his other phone; his phone sleeps until 6:00; his clock is 4140 minutes fast; his phone sleeps until 16:00; on duty; his phone sleeps until 17:00; signs in on his phone; 17:10; signs in on his tablet',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 8:00; signs in on his other phone; his phone sleeps until 12:00; his clock is 60 minutes fast; his phone sleeps until 12:10; sleeper; his phone sleeps until 7:00 in 3 days; signs in on his phone',
  'his phone sleeps until 7:00; the app dies; 30 minutes; looks at the phone; 7:35; his clock is 4020 minutes fast; has no network; signs in on his other phone; his phone sleeps until 13:00; sleeper; his phone sleeps until 7:00 in 3 days',

  // A signature stays where a colleague has used his last phone since, with another home terminal.
  'signs in on his other phone in Eastern time; signs in on his phone; certifies yesterday; lends his other phone to Renee for 3 minutes; signs in on his other phone',

  // He is asked what he did meanwhile.
  'on duty; 20 minutes; lends his phone to Renee for 151 minutes; 5 minutes',

  // He taps On Duty in the minute in which the drive ended that he is asked about. His next phone doesn't know of that tap.
  'on duty; 8 minutes; in 3 minutes the app dies; drives to the port; looks at the phone; on duty; 8 minutes; the app dies; 15 minutes; signs in on his other phone; 50 minutes; signs in on his phone; 4 minutes',

  // He comes back to a phone, or doesn't.
  'his phone sleeps until 20:00; sleeper; his phone sleeps until 20:10; off duty; has a network; 2 minutes; signs out; 6:00 next day; signs in',
  'his phone sleeps until 20:00; sleeper; off duty; has a network; 2 minutes; signs out; lends his phone to Renee for 180 minutes; his phone sleeps until 6:00 next day; signs in anew',
  'his phone sleeps until 18:02; on duty; his phone sleeps until 18:33; the app dies; 1 minutes; rests without a phone; 6:30 next day; signs in on his other phone',
  'his phone sleeps until 7:00; signs in on his other phone; on duty; his phone sleeps until 9:00; has a network; 1 minutes; the app dies; rests without a phone; 13:00; signs in on his phone',
  'sleeper; his phone sleeps until 7:00; signs in on his other phone; on duty; his phone sleeps until 9:00; has a network; 1 minutes; the app dies; rests without a phone; 13:00; signs in on his phone',
  'his phone sleeps until 7:00; on duty; his phone sleeps until 21:00; signs in on his other phone; his phone sleeps until 8:17 next day; on duty; 8:18; the app dies; rests without a phone; 13:00; signs in on his phone',
  'his phone sleeps until 16:00; on duty; has a network; 3 minutes; has no network; signs in on his other phone; his phone sleeps until 18:00; has a network; 1 minutes; the app dies; rests without a phone; 7:00 next day; signs in on his phone',
])
