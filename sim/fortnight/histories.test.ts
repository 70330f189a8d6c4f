// What the random fortnights have found, in its shortest form.
import { holdAll } from './hold.ts'

holdAll([
  {
    so: 'who has slept by his log, and taps Off Duty as he rolls in, drives until he stands',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the diner; sleeper; 20 minutes; drives to the farm, rolling in off duty; 10 minutes',
    },
  },
  {
    so: 'who borrows his phone, far from where her own log ends, is asked what she did since: he isn’t',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the port; 7 minutes; off duty; 2 minutes; the phone sleeps; 6:00 in 2 days; looks at the phone; lends his phone to Renee for 20 minutes',
    },
  },
  {
    so: 'who pulls up some metres before work may rest on',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; 5 minutes; pulls up; 10 minutes; on duty; 5 minutes; drives to the mill; 8 minutes',
    },
  },
  {
    so: 'where the app ended at a stop, he worked there, though he opens it at the next one',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 3 minutes; the app dies; 25 minutes; drives to the store; 3 minutes; looks at the phone; 5 minutes',
    },
  },
  {
    so: 'where the app ends minutes after a halt, he works where his truck stands',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the store; 3 minutes; the app dies; 25 minutes; looks at the phone; 5 minutes',
    },
  },
  {
    so: 'who changes phones beside his running engine, and back, has its records at the carrier once',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; the phone sleeps; drives to the mill; 4 minutes; looks at the phone; 1 minutes; takes his other phone; 1 minutes; takes his other phone; 8 minutes',
    },
  },
  {
    so: 'who certifies a day without a network, and hears then that his office had corrected it, is asked to certify it again',
    make: 'none',
    lives: {
      Dale: '7:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port; 7 minutes; off duty; 6:28 next day; on duty; 3 minutes; has no network; his office corrects yesterday; 3 minutes; certifies yesterday; has a network; 5 minutes',
    },
  },
  {
    so: 'so is he whose office corrects it before it hears of that',
    make: 'none',
    lives: {
      Dale: '7:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port; 7 minutes; off duty; 6:28 next day; on duty; 3 minutes; has no network; certifies yesterday; his office corrects yesterday; 3 minutes; has a network; 5 minutes',
    },
  },
  {
    so: 'the phone that he has left in a yard move hears of the next day’s route, and his night stays a rest',
    make: 'none',
    lives: {
      Dale: '7:00; is sent to the mill, the yard; gets into his car; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the mill; 5 minutes; drives to the yard; signs in on his other phone; signs in on his phone; off duty; 2 minutes; the phone sleeps; gets into his car; drives to home; 7:00 next day; is sent to the mill; looks at the phone; 5 minutes',
    },
  },
  {
    so: 'it doesn’t tell that move of his work elsewhere',
    make: 'none',
    lives: {
      Dale: '7:00; is sent to the mill, the yard; gets into his car; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the mill; 5 minutes; drives to the yard; signs in on his other phone; signs in on his phone; 2 minutes; drives to the farm; on duty; 8 minutes; drives to the yard; 5 minutes; off duty; 3 minutes',
    },
  },
  {
    so: 'who buys fuel an hour after his full phone has refused a purchase is asked about that one first',
    make: 'none',
    lives: {
      Dale: '7:00; drives to the yard; gets into Truck 118; signs in; on duty; enters a fuel, and 4 writes fail; 70 minutes; enters a fuel; 3 minutes',
    },
  },
  {
    so: 'whose full phone refuses the name of the town where he halts has it as soon as there is room',
    make: 'none',
    lives: {
      Dale: "6:00; drives to the yard; gets into Truck 118; signs in; 2 minutes; on duty; 5 minutes; drives to the quarry's old gate; 3 minutes; drives to the quarry; 4 minutes; the app dies; 6 minutes; looks at the phone; drives to the mill; 6 minutes; enters a load of a past day, and 8 writes fail; 4 minutes",
    },
  },
  {
    so: 'who names another truck, and drives it while he rests by his log, has that truck by the evening',
    make: 'PT30',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 8 minutes; off duty; 3 minutes; drives to the yard; gets out; gets into Truck 207; takes Truck 207 by the manifest; 5 minutes; drives to the mill; 3 minutes; off duty; 0:05 next day',
    },
  },
  {
    so: 'who signs out for the night has rested in the truck that he had',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; drives to the yard; off duty; gets out; signs out; 6:00 next day; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 8 minutes',
    },
  },
  {
    so: 'who signs out while he unloads, and in again an hour later, has worked, and drives on',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 9 minutes; signs out; 80 minutes; signs in; 5 minutes; drives to the yard; 5 minutes; off duty',
    },
  },
  {
    so: 'what he drives while his phone sleeps, or he does by his log, is none of his next drive',
    make: 'none',
    lives: {
      Dale: '5:42; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; the phone sleeps; drives to the mill; 3 minutes; looks at the phone; 3 minutes; drives to the store; 8 minutes; sleeper; 3 minutes; drives to the port; 3 minutes; on duty; 3 minutes; drives to the store; 8 minutes',
    },
  },
  {
    so: 'a drive in a forgotten sleep is listed, also where the device keeps no record of it',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 10 minutes; sleeper; 6 minutes; drives to the port; 10 minutes; on duty; 5 minutes',
    },
  },
  {
    so: 'a drive is seen while the phone saves power',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 7 minutes; the phone saves power; drives to the store; 8 minutes; off duty; 5 minutes',
    },
  },
  {
    so: 'who locks his phone after a halt, and looks at it minutes later, has driven until six minutes after the halt',
    make: 'J1939',
    lives: {
      Dale: 'drives to the yard; gets into Truck 118; signs in; drives to the farm; 5 minutes; the phone sleeps; 6 minutes; looks at the phone',
    },
  },
  {
    so: 'who switches his engine off at a stop, and looks at his phone minutes later, has been on duty there since six minutes after the halt',
    make: 'IOSiX',
    lives: {
      Dale: 'drives to the yard; gets into Truck 118; signs in; on duty; drives to the store; 4 minutes; stops the engine; the phone sleeps; 6 minutes; looks at the phone; drives to the port; 10 minutes',
    },
  },
  {
    so: 'who goes off duty only at home rests there, and not beside his truck; in the morning he is in the yard as soon as he goes to work',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; drives to the mill; drives to the yard; 2 minutes; gets into his car; drives to home; off duty; 2 minutes; the phone sleeps; 6:00 next day; is sent to the mill, the yard; drives to the yard; gets into Truck 118; looks at the phone; on duty; 14 minutes',
    },
  },
  {
    so: 'who has slept in a hotel goes on in his truck where he left it',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; off duty; 2 minutes; takes a taxi to the hotel; the phone sleeps; 6:00 next day; takes a taxi to Truck 118; looks at the phone; gets into Truck 118; on duty; 3 minutes; drives to the port; 10 minutes; his log tells 1 engine start',
    },
  },
  {
    so: 'whose truck has got the device of another one drives his own truck',
    make: 'PT30',
    lives: {
      Dale: '6:00; Truck 118 and Truck 124 swap their devices; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the quarry; 8 minutes',
    },
  },
  {
    so: 'whose phone hears only on his second drive which truck he has taken has driven that one before, too',
    make: 'OBD-II',
    lives: {
      Renee:
        '6:00; drives to the yard; gets into Truck 124; signs in; on duty; 3 minutes; drives to the mill; drives to the yard; 2 minutes; off duty; 6:00 next day; gets out; 5 minutes; gets into Truck 207; 6 minutes; on duty; 17 minutes; the phone saves power; drives to the quarry, in traffic; 5 minutes; off duty; 17 minutes; on duty; 3 minutes; drives to the yard; 5 minutes',
    },
  },
  {
    so: 'who drives a truck that he hasn’t named has driven it from the start, also if his app dies as he sets off, and finds it out on the next way',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 207; signs in; on duty; 3 minutes; drives to the mill, and the app dies after 1 minutes, for 4; 2 minutes; drives to the farm; 13 minutes',
    },
  },
  {
    so: 'whose truck has halted while nobody listened is back on duty in time: that halt counts, too',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the store, and the app dies after 8 minutes, for 5; 12 minutes; drives to the yard, and the phone sleeps after 8 minutes, for 5; 20 minutes',
    },
  },
  {
    so: 'whose app starts anew on the way isn’t asked whether his truck stood, though he waits in a jam as its engine is heard',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the farm; 5 minutes; stops the engine; the phone sleeps; 10 minutes; looks at the phone; drives to the mill, in traffic, and the app dies after 6 minutes, for 9; off duty; 15 minutes',
    },
  },
  {
    so: 'who drives a truck that he hasn’t named has driven it from the start, also if his phone saves power and finds it out late',
    make: 'IOSiX',
    habits: ['holds phones to their trucks'],
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 207; signs in; on duty; 3 minutes; the phone saves power; drives to the farm; 8 minutes; sleeper; 3 minutes',
    },
  },
  {
    so: 'who leaves a stop without a network, and signs in on his other phone elsewhere, left when his first phone saw it',
    make: 'IOSiX',
    lives: {
      Dale: '7:08; is sent to the farm, the quarry, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the farm; has no network; on duty; 20 minutes; drives to the quarry; on duty; 10 minutes; drives to the yard; off duty; signs in on his other phone; 25 minutes; signs in on his phone; 1 minutes; has a network; 10 minutes',
    },
  },
  {
    so: 'without a device, a truck that the office gives him before his phone knows where he is stands in the yard, not at his home',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 207; signs in; 1 minutes; takes Truck 207 by Start My Day; 3 minutes; on duty; 5 minutes; drives to the mill; 5 minutes; drives to the yard; off duty; 2 minutes; gets out; gets into his car; drives to home; gets out; looks at the phone; off duty; 2 minutes; the phone sleeps; 6:31 next day; gets into his car; drives to the yard; gets out; gets into Truck 207; looks at the phone; 1 minutes; has a network; takes Truck 118 by the office; gets out; 3 minutes; gets into Truck 118; 2 minutes; on duty; 12 minutes; drives to the quarry; 9 minutes',
    },
  },
  {
    so: 'what he drove days ago while he slept by his log is listed on his next phone, too',
    make: 'IOSiX',
    lives: {
      Dale: '7:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the mill; 10 minutes; sleeper; 2 minutes; drives to the yard; 2 minutes; off duty; 2 minutes; signs out; gets a new phone; 7:00 in 3 days; signs in; 20 minutes',
    },
  },
  {
    so: 'where his clock is put right on the road, his drive ends after it has begun, and the yard move before it stays',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the yard; drives to the yard; gets into Truck 118; signs in; on duty; 6 minutes; drives to the mill; 2 minutes; his clock is 26 minutes slow; 5 minutes',
    },
  },
  {
    so: 'who stands in the yard while his clock leaps ahead and back has been there all the time',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the yard; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the quarry; 2 minutes; drives to the yard; 8 minutes; his clock is 143 minutes fast; 5 minutes',
    },
  },
  {
    so: 'whose phone falls asleep as its clock is put right is asked about the clock when it wakes',
    make: 'PT30',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; his clock is 117 minutes fast; the phone sleeps; 45 minutes; looks at the phone; 3 minutes',
    },
  },
  {
    so: 'whose clock is set back to a time at which his phone slept is asked about it',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; the phone sleeps; 200 minutes; looks at the phone; his clock is 60 minutes slow; 5 minutes',
    },
  },
  {
    so: 'who loses the app a minute after he has halted behind a border reads the hours of that country at once',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the border; drives to the yard; gets into Truck 118; signs in; on duty; drives to the border; off duty; 15 minutes; drives to the port; on duty; 1 minutes; the app dies; 1 minutes',
    },
  },
  {
    so: 'whose phone sleeps on the way, and wakes long after the halt, has worked where he stands',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 8 minutes; drives to the port, and the phone sleeps after 3 minutes, for 30; 9 minutes',
    },
  },
  {
    so: 'who takes another phone as he halts, while his log still says Driving, has driven to there, and is on duty in that truck',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; takes his other phone; 3 minutes',
    },
  },
  {
    so: 'who takes another phone in a yard has been there all the time, also in the minutes that his last one hadn’t sent',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the mill, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; drives to the yard; 14 minutes; takes his other phone; 3 minutes',
    },
  },
  {
    so: 'so he has if he has had that phone before: it tells the rest in which he had left it',
    make: 'none',
    lives: {
      Dale: '6:00; is sent to the mill, the yard; drives to the yard; gets into Truck 118; signs in; 3 minutes; signs in on his other phone; signs in on his phone; on duty; 22 minutes; takes his other phone; 10 minutes',
    },
  },
  {
    so: 'who takes another phone while he rests, a new one or one that he had before, is where he takes it',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; off duty; gets into his car; drives to home; takes his other phone; 2 minutes; drives to the store; takes his other phone; 2 minutes',
    },
  },
  {
    so: 'whose phone saves power hears his truck’s engine again after he has stopped it: the carrier has its records when he takes another truck',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 207; signs in; on duty; 3 minutes; the phone saves power; drives to the port; 6 minutes; stops the engine; 1 minute; drives to the yard; 7 minutes; gets into Truck 118; looks at the phone; 3 minutes; drives to the quarry; 9 minutes',
    },
  },
  {
    so: 'whose phone saves power as he drives another truck than he has named buys fuel for the one that he drives',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 207; signs in; takes Truck 207 by Start My Day; on duty; 3 minutes; gets out; 3 minutes; gets into Truck 124; 5 minutes; the phone saves power; drives to the mill; on duty; 5 minutes; buys fuel; 5 minutes',
    },
  },
  {
    so: 'whose phone saves power finds the device of another truck on a drive of five minutes: its fuel and driving are that truck’s',
    make: 'IOSiX Wi-Fi',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 207; signs in; takes Truck 207 by Start My Day; on duty; 3 minutes; gets out; 3 minutes; gets into Truck 118; 5 minutes; the phone saves power; drives to the mill; on duty; 5 minutes; buys fuel; 5 minutes',
    },
  },
  {
    so: 'whose phone saves power has his drives recorded by the engine: it tells in the morning that he rode home in another car',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; the phone saves power; drives to the mill; 9 minutes; drives to the yard; 8 minutes; gets out; gets into his car; drives to home; looks at the phone; off duty; 5 minutes; the phone sleeps; 6:00 next day; drives to the yard; gets into Truck 118; looks at the phone; on duty; 5 minutes',
    },
  },
  {
    so: 'whose phone sleeps on the way, and hears an old device minutes later, has driven until it woke',
    make: 'IOSiX Wi-Fi',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the mill; 9 minutes; drives to the port, and the phone sleeps after 1 minutes, for 12; 9 minutes',
    },
  },
  {
    so: 'who rides home at work, sleeps there, and sits in his truck for a moment before he takes another one is asked about that ride',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; drives to the yard; 8 minutes; gets into his car; drives to home; sleeper; the phone sleeps; 6:00 next day; drives to the yard; gets into Truck 118; looks at the phone; 3 minutes; gets into Truck 124; 6 minutes; on duty; 3 minutes; drives to the mill; 8 minutes',
    },
  },
  {
    so: 'who drives off as his phone wakes in the yard has been there until then',
    make: 'J1939',
    lives: {
      Dale: '6:00; is sent to the yard; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; the phone sleeps; 10 minutes; looks at the phone; drives to the mill; 8 minutes',
    },
  },
  {
    so: 'who goes back to work in the yard is there at once, though his phone falls asleep',
    make: 'J1939',
    lives: {
      Dale: '6:00; is sent to the quarry, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 6 minutes; drives to the quarry; 6 minutes; drives privately to the yard; the phone sleeps; 19 minutes; looks at the phone; drives to the store; 8 minutes',
    },
  },
  {
    so: 'who sleeps by his log on the way, and taps On Duty as he rolls in, has driven from then on',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the farm; 7 minutes; sleeper; 3 minutes; drives to the quarry, rolling in on duty; 8 minutes',
    },
  },
  {
    so: 'who drove while his device was silent isn’t asked about the stop behind that, where his phone slept',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; his device falls silent for 15 minutes; drives to the mill; 9 minutes; stops the engine; the phone sleeps; 10 minutes; looks at the phone; drives to the quarry; 8 minutes',
    },
  },
  {
    so: 'whose phone sleeps in a traffic jam, and wakes as he drives on, has driven since the truck rolled',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the farm, in traffic, and the phone sleeps after 3 minutes, for 11; 10 minutes',
    },
  },
  {
    so: 'whose phone wakes shortly before the halt has driven his own truck',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 9 minutes; drives to the port, and the phone sleeps after 1 minutes, for 8; 15 minutes',
    },
  },
  {
    so: 'whose phone hears an old device by turns isn’t asked what that remembers',
    make: 'IOSiX Wi-Fi',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port, and the phone sleeps after 1 minutes, for 12; 9 minutes',
    },
  },
  {
    so: 'who taps Driving, and sets off minutes later, isn’t asked whether he drove another truck meanwhile',
    make: 'IOSiX Wi-Fi',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 3 minutes; on duty; 1 minutes; taps driving; 6 minutes; drives to the port; 6 minutes',
    },
  },
  {
    so: 'nor is he who taps Driving, and On Duty a minute later',
    make: 'IOSiX Wi-Fi',
    lives: {
      Dale: '7:15; gets into his car; drives to the yard; gets into Truck 118; signs in; taps driving; 1 minutes; on duty; 5 minutes; drives to the mill; on duty; 3 minutes; drives to the yard; 5 minutes',
    },
  },
  {
    so: 'nor is he who taps On Duty as he rolls in, just before his phone leaves the Wi-Fi of the device',
    make: 'IOSiX Wi-Fi',
    lives: {
      Dale: '7:15; gets into his car; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the mill, rolling in on duty; 1 minutes; stops the engine; the phone sleeps; 11 minutes; looks at the phone; 2 minutes',
    },
  },
  {
    so: 'whose app ends twice, and who drives in between, isn’t asked about the halt before that',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 5 minutes; the app dies; 27 minutes; looks at the phone; drives to the quarry, and the app dies after 1 minutes, for 6; 9 minutes',
    },
  },
  {
    so: 'whose app ends on the way for six minutes has driven on',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 5 minutes; the app dies; 27 minutes; looks at the phone; 5 minutes; drives to the quarry, and the app dies after 1 minutes, for 6; 9 minutes',
    },
  },
  {
    so: 'who taps Driving as he starts his engine isn’t asked whether he drove',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 8 minutes; stops the engine; 6 minutes; sleeper; 20 minutes; on duty; 1 minutes; taps driving; drives to the yard; 8 minutes',
    },
  },
  {
    so: 'who corrects the load of a day on which he left his trailer in the yard has no trailer in the evening of that day',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; enters a inspection; on duty; 3 minutes; drives to the mill; 8 minutes; drives to the yard; gets out; gets into Truck 124; takes Truck 124 by the manifest; 3 minutes; drives to the quarry; 8 minutes; off duty; the phone sleeps; 6:00 next day; looks at the phone; on duty; enters a mail; enters a load of a past day; 3 minutes',
    },
  },
  {
    so: 'who takes another trailer without a network keeps it, whatever his office gives him meanwhile',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; has no network; enters a inspection; 2 minutes; his office gives him BOL 9 on Trailer 4807; has a network; 9 minutes',
    },
  },
  {
    so: 'who takes his first trailer again without a network keeps it, too',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; enters a inspection; 3 minutes; has no network; enters a inspection; enters a inspection; enters a inspection; enters a inspection; 2 minutes; his office gives him BOL 9 on Trailer 4807; has a network; 9 minutes',
    },
  },
  {
    so: 'who takes over what he drove as Sleeper has his note at both ends of that rest',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 2 minutes; sleeper; 20 minutes; drives to the yard; 6 minutes; off duty; 10 minutes; enters a note; 1 minutes; takes over his unidentified driving; 3 minutes',
    },
  },
  {
    so: 'who drives on beyond his shift breaks the law on both sides of midnight',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; stops the engine; his phone sleeps until 20:30; drives to the mill; 6 minutes; stops the engine; his phone sleeps until 0:30 next day; drives to the yard; 8 minutes; off duty; 5 minutes',
    },
  },
  {
    so: 'who takes over what he drove in his next truck while he rested by his log rests on in that one',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 9 minutes; off duty; 9 minutes; takes Truck 124 by an inspection; gets out; 1 minutes; gets into Truck 124; 4 minutes; drives to the port; 1 minutes; stops the engine; the app dies; 27 minutes; looks at the phone; drives to the yard; 5 minutes; off duty; 1 minutes; takes over his unidentified driving; 3 minutes',
    },
  },
  {
    so: 'who looks at his phone at home for a moment only has left the yard in the evening, and not the next morning',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the farm, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the farm; 9 minutes; drives to the yard; 9 minutes; off duty; 2 minutes; gets out; the phone sleeps; gets into his car; drives to home; looks at the phone; 2 minutes; the phone sleeps; 6:00 next day; gets into his car; drives to the yard; gets into Truck 118; looks at the phone; on duty; 3 minutes',
    },
  },
  {
    so: 'who has ridden home off duty, and back, and corrects that rest, was at home, and not a mile before it',
    make: 'IOSiX Wi-Fi',
    lives: {
      Dale: '7:04; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the farm; 10 minutes; off duty; 5 minutes; takes a taxi to home; the phone sleeps; 9:40; takes a taxi to Truck 118; looks at the phone; gets into Truck 118; on duty; the phone sleeps; 10 minutes; looks at the phone; 8 minutes; enters sleeper for today 8:19-8:29; 3 minutes',
    },
  },
  {
    so: 'who corrects an afternoon at home was there, also if a colleague has driven his truck meanwhile',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 9 minutes; off duty; gets out; gets into his car; drives to home; 3 minutes; the app dies; 6:00 next day; drives to the yard; gets into Truck 118; looks at the phone; on duty; 30 minutes; enters sleeper for yesterday 8:10-8:20; 3 minutes',
      Renee:
        '7:30; drives to the yard; gets into Truck 118; signs in; takes Truck 118 by the manifest; on duty; 2 minutes; the phone sleeps; drives to the farm; 40 minutes; drives to the yard; gets out; looks at the phone; signs out',
    },
  },
  {
    so: 'who corrects a day off twice was at home all day, also if the app has ended since',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 9 minutes; off duty; 3 minutes; gets out; gets into his car; drives to home; gets out; looks at the phone; 4 minutes; the phone sleeps; 6:00 in 3 days; drives to the yard; gets into Truck 118; looks at the phone; on duty; 9 minutes; the app dies; 9 minutes; looks at the phone; enters on duty for yesterday 16:00-17:00; 3 minutes; enters sleeper for yesterday 20:05-21:10; 3 minutes',
    },
  },
  {
    so: 'who enters in his truck what he did on a day off did it at home, where his phone slept, and not beside his truck',
    make: 'OBD-II',
    lives: {
      Dale: '6:02; gets into his car; drives to the yard; gets out; gets into Truck 118; looks at the phone; signs in; on duty; 5 minutes; drives to the port; 5 minutes; drives to the yard; off duty; gets out; gets into his car; drives to home; gets out; looks at the phone; off duty; 3 minutes; the phone sleeps; 5:37 in 3 days; gets into his car; drives to the yard; gets out; gets into Truck 118; looks at the phone; signs in; on duty; 9 minutes; drives to the mill; on duty; 3 minutes; enters off duty for yesterday 13:45-14:29; 1 minutes; enters sleeper for yesterday 15:50-16:22',
    },
  },
  {
    so: 'whose phone falls asleep at home on Friday has left his yard then, also if he comes back only on Monday',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the mill, the yard; gets into his car; drives to the yard; gets out; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 5 minutes; drives to the yard; off duty; 1 minutes; gets out; the phone sleeps; gets into his car; drives to home; gets out; looks at the phone; off duty; 3 minutes; the phone sleeps; 6:00 in 2 days; gets into his car; drives to the yard; gets out; gets into Truck 118; looks at the phone; on duty; 20 minutes',
    },
  },
  {
    so: 'who enters on his next phone a rest at home has it where his last one had told that he was',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 3 minutes; drives to the yard; off duty; 1 minutes; gets out; gets into his car; drives to home; gets out; looks at the phone; off duty; 4 minutes; the phone sleeps; 7:00 next day; looks at the phone; takes his other phone; 2 minutes; on duty; enters sleeper for yesterday 7:10-7:40',
    },
  },
  {
    so: 'who takes back a ride home certifies those days again that change with it, and none on which he had another truck',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; gets into his car; drives to the yard; gets out; gets into Truck 118; signs in; on duty; 5 minutes; drives to the mill; drives to the yard; 10 minutes; gets out; gets into his car; drives to home; 10 minutes; off duty; 7:00 next day; certifies yesterday; gets into his car; drives to the yard; gets out; takes Truck 124 by the manifest; gets into Truck 124; on duty; 5 minutes; drives to the mill; drives to the yard; 10 minutes; off duty; gets out; gets into his car; drives to home; 7:00 next day; certifies yesterday; 8:00 next day; certifies yesterday; gets into his car; drives to the yard; gets out; takes Truck 118 by the manifest; gets into Truck 118; on duty; 10 minutes',
    },
  },
  {
    so: 'who still sleeps by his log, and drives another truck, buys fuel for that one',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 8 minutes; sleeper; 10 minutes; drives to the yard; gets out; 3 minutes; gets into Truck 124; 5 minutes; drives to the farm; buys fuel; 5 minutes',
    },
  },
  {
    so: 'whose truck’s device talks by turns isn’t asked in a traffic jam whether he drives a truck',
    make: 'IOSiX Wi-Fi',
    lives: {
      Dale: '7:05; others drive Truck 124 38 miles; others drive Truck 124 462 miles; gets into his car; drives to the yard; gets out; gets into Truck 118; signs in; sleeper; 30 minutes; drives to the port; drives to the yard; gets out; 2 minutes; gets into Truck 124; 6 minutes; drives to the quarry; 3 minutes; the phone sleeps; drives to the yard; gets out; gets into his car; drives to home; gets out; looks at the phone; off duty; 4 minutes; the phone sleeps; 6:29 next day; gets into his car; drives to the yard; gets out; gets into Truck 124; looks at the phone; 3 minutes; on duty; 15 minutes; drives to the mill, in traffic; 9 minutes',
    },
  },
  {
    so: 'who still works by his log in the yard at midnight has no yard move on the new day, for which no yard is planned',
    make: 'J1939',
    lives: {
      Dale: '6:29; is sent to the farm, the yard; drives to the yard; gets into Truck 118; signs in; on duty; drives to the farm; 9 minutes; drives to the yard; 7:08 next day; looks at the phone; on duty; 5 minutes',
    },
  },
  {
    so: 'who enters on his second day what he did before he first signed in did it where his log had him then, and not where his phone was seen first',
    make: 'IOSiX',
    lives: {
      Dale: '16:38; gets into his car; drives to the yard; gets out; gets into Truck 118; signs in; on duty; 5 minutes; off duty; 15:35 next day; enters sleeper for yesterday 15:44-15:54; 3 minutes',
    },
  },
])
