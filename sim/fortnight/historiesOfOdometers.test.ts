// What the random fortnights have found of the truck's odometer, in its shortest form.
import { holdAll } from './hold.ts'

// Hands `holdAll` a list of histories about the odometer that a driver's log gives to his work,
// rest and drives. An entry states in `so` what has to be true, names in `make` the device in the
// truck, or 'none', and tells in `lives` what each driver does, as one string of steps. The steps
// run from left to right, and a later one builds on where the earlier ones have left the man, his
// truck, his phone and the clock. Nothing is handed from one entry to the next, but some `so`
// texts go on with the sentence of the entry above.
holdAll([
  {
    so: 'who says later what he did at a stop has done it there, with the odometer of that time',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 9 minutes; the phone sleeps; 36 minutes; looks at the phone; drives to the port; 10 minutes',
    },
  },
  {
    so: 'who has driven as Sleeper, and beside a silent device, works with the odometer of that place, and drives on with it',
    make: 'IOSiX',
    lives: {
      Dale: '6:25; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; sleeper; 16 minutes; drives to the scales; his device falls silent for 30 minutes; drives to the port; on duty; 20 minutes; drives to the yard; off duty; 10 minutes',
    },
  },
  {
    so: 'who takes over two drives, the first one in traffic, has the miles of each',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the diner; sleeper; 9 minutes; drives to the store, in traffic; 10 minutes; drives to the yard; 8 minutes; off duty; 2 minutes; takes over his unidentified driving; 3 minutes',
    },
  },
  {
    so: 'where he drives on while his phone sleeps, the work before that keeps its odometer',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 3 minutes; the phone sleeps; 25 minutes; drives to the store; 3 minutes; looks at the phone; 5 minutes',
    },
  },
  {
    so: 'who is in another truck minutes after his halt, and names none, has the miles of both',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the mill; drives to the yard; 1 minutes; gets out; gets into Truck 124; 2 minutes; drives to the port; 12 minutes',
    },
  },
  {
    so: 'who rides home as soon as his truck stands, and forgets to go off duty, has left it with its own odometer once he is back in it, though he takes another one in between',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; drives to the yard; gets out; gets into his car; drives to home; off duty; 5 minutes; the phone sleeps; 6:00 next day; drives to the yard; gets into Truck 207; looks at the phone; takes Truck 207 by the manifest; on duty; 5 minutes; off duty; gets into Truck 118; takes Truck 118 by the manifest; on duty; 5 minutes',
    },
  },
  {
    so: 'who forgets to go off duty, and rides home, has left his truck then, and with its own odometer, once the engine is heard again',
    make: 'PT30',
    lives: {
      Dale: '6:00; is sent to the mill, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the mill; 4 minutes; drives to the yard; 11 minutes; gets into his car; drives to home; off duty; 5 minutes; the phone sleeps; 6:00 next day; drives to the yard; gets into Truck 118; looks at the phone; on duty; 5 minutes',
    },
  },
  {
    so: 'who forgets it in a yard of his route, and whose phone sleeps on the way home, has left his truck with its own odometer',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the port, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port; 7 minutes; drives to the yard; 8 minutes; the phone sleeps; gets into his car; drives to home; looks at the phone; off duty; 5 minutes; the phone sleeps; 6:00 next day; 5 minutes',
    },
  },
  {
    so: 'where others have driven his truck 2,000 miles in his days off, he is on duty behind them before he drives',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 2 minutes; drives to the yard; off duty; gets out; the phone sleeps; 6:00 in 3 days; others drive Truck 118 2000 miles; gets into Truck 118; looks at the phone; on duty; 5 minutes; drives to the mill; 10 minutes',
    },
  },
  {
    so: 'who taps Driving, and whose phone sleeps until he has arrived, has driven these miles',
    make: 'J1939',
    lives: {
      Dale: '6:46; drives to the yard; gets into Truck 118; signs in; on duty; 8 minutes; taps driving; drives to the mill, and the phone sleeps after 0 minutes, for 8; on duty; 10 minutes',
    },
  },
  {
    so: 'it sleeps on for ten minutes, and no engine tells its odometer',
    make: 'none',
    lives: {
      Dale: '6:46; drives to the yard; gets into Truck 118; signs in; on duty; 8 minutes; taps driving; drives to the farm, and the phone sleeps after 0 minutes, for 18; on duty; 10 minutes',
    },
  },
  {
    so: 'without a device, who taps Sleeper at home has left his truck in the yard with its odometer',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 8 minutes; drives to the mill; 8 minutes; drives to the yard; sleeper; 2 minutes; gets out; gets into his car; drives to home; gets out; looks at the phone; 3 minutes; the phone sleeps; 23:52; looks at the phone; sleeper; in 9 minutes the phone sleeps; 7:00 next day; looks at the phone; 3 minutes',
    },
  },
  {
    so: 'without a device, what he drove while his app had ended is in the odometer once he drives on, also if he has rested there',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 8 minutes; drives to the quarry, and the app dies after 0 minutes; 8 minutes; off duty; 20 minutes; on duty; 5 minutes; drives to the store; 9 minutes',
    },
  },
  {
    so: 'who changes phones as soon as he has arrived has driven these miles, where no engine tells them',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 6 minutes; drives to the farm; 3 minutes; signs in on his other phone; 6 minutes; signs in on his phone; 10 minutes; drives to the yard; 12 minutes; off duty; 5 minutes',
    },
  },
  {
    so: 'also if his other phone knew the truck from the morning',
    make: 'none',
    lives: {
      Dale: '9:30; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; signs in on his other phone; 5 minutes; signs in on his phone; 5 minutes; drives to the mill; 3 minutes; signs in on his other phone; 4 minutes; signs in on his phone; 10 minutes',
    },
  },
  {
    so: 'who has driven as Sleeper is shown that drive also on his next phone, and his work before it keeps its odometer',
    make: 'PT30',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 8 minutes; sleeper; 5 minutes; drives to the yard; off duty; 3 minutes; signs out; gets a new phone; 6:00 next day; gets into Truck 118; signs in; on duty; 10 minutes',
    },
  },
  {
    so: 'whose app ends on the way has driven these miles, too',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 8 minutes; drives to the port, and the app dies after 3 minutes, for 3; 9 minutes; drives to the store; 3 minutes',
    },
  },
  {
    so: 'whose app ends on the way, and who says that he has been at work since, has these miles, too',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the mill, and the app dies after 1 minutes, for 13; 9 minutes; off duty; 5 minutes',
    },
  },
  {
    so: 'who sleeps by his log, drives on and rides home has left his truck with its own odometer',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the port; 8 minutes; sleeper; 11 minutes; drives to the yard; 3 minutes; gets out; the phone sleeps; gets into his car; drives to home; looks at the phone; off duty; 5 minutes',
    },
  },
  {
    so: 'where others move his truck minutes after his halt, his drive has ended there, and without their miles',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 4 minutes; somebody moves his truck; stops the engine; 20 minutes',
    },
  },
  {
    so: 'where the truck’s device was silent, and his phone slept as he rode home, the engine takes that way out of his last odometers, also through days off',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 9 minutes; his device falls silent for 60 minutes; drives to the yard; gets out; the phone sleeps; gets into his car; drives to home; gets out; looks at the phone; off duty; 5 minutes; the phone sleeps; 6:00 in 3 days; gets into his car; drives to the yard; gets out; gets into Truck 118; looks at the phone; on duty; 5 minutes',
    },
  },
  {
    so: 'who halts in traffic after his app has ended, and says that he drove, has the miles behind that halt, too',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port, in traffic, and the app dies after 4 minutes; on duty; 10 minutes',
    },
  },
  {
    so: 'who takes over in the morning what he drove as Off Duty has ended yesterday with the odometer behind it',
    make: 'PT30',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 10 minutes; off duty; 6 minutes; drives to the port; 10 minutes; off duty; 5 minutes; the phone sleeps; 6:00 next day; looks at the phone; has a network; 3 minutes; takes over his unidentified driving; 3 minutes',
    },
  },
  {
    so: 'who takes over what he drove as Sleeper has driven its miles, also where no device remembers them',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 2 minutes; sleeper; 9 minutes; drives to the yard; 7 minutes; off duty; 2 minutes; takes over his unidentified driving; 3 minutes',
    },
  },
  {
    so: 'who has changed trucks, and then takes his other phone, has the odometer of his new truck there',
    make: 'IOSiX',
    lives: {
      Dale: '5:00; gets into his car; drives to the yard; gets out; gets into Truck 207; looks at the phone; signs in; takes Truck 207 by the manifest; on duty; 3 minutes; drives to the diner; drives to the yard; off duty; gets out; gets into Truck 118; takes Truck 118 by the manifest; 4 minutes; signs in on his other phone; 9 minutes; signs in on his phone; on duty; 5 minutes; drives to the diner; drives to the yard; off duty; gets out; 7:00 next day',
    },
  },
  {
    so: 'whose other phone knows the truck from before its device counted anew goes on there with that device’s odometer',
    make: 'OBD-II',
    lives: {
      Dale: '5:00; gets into his car; drives to the yard; gets out; gets into Truck 118; signs in on his other phone; 5 minutes; signs in on his phone; on duty; drives to the diner; drives to the yard; off duty; gets out; 7:00 next day',
    },
  },
  {
    so: 'whose truck others have moved since sets off with the odometer that its engine tells seconds later',
    make: 'J1939',
    lives: {
      Dale: 'drives to the yard; signs in; gets into Truck 124; drives to the quarry; stops the engine; 8 minutes; off duty; somebody moves his truck; drives to the yard',
    },
  },
  {
    so: 'who takes over a drive has its own miles, and not those that others drove before it',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; drives to the port; sleeper; 20 minutes; somebody moves his truck; drives to the yard; off duty; 3 minutes; takes over his unidentified driving; 3 minutes',
    },
  },
  {
    so: 'whose other phone knows an older odometer has today’s on both',
    make: 'OBD-II',
    lives: {
      Dale: 'drives to the yard; gets into Truck 118; signs in; on duty; 4 minutes; drives to the farm; on duty; 8 minutes; signs in on his other phone; drives to the yard; takes Truck 124 by an inspection; gets out; gets into Truck 124; signs in on his phone; takes Truck 118 by an inspection; gets out; gets into Truck 118; 5:54 next day; drives to the diner; 2 minutes; on duty; 5 minutes; signs in on his other phone; 5 minutes',
    },
  },
  {
    so: 'who fuels right after others have moved his truck has the odometer with which he had halted, as his phone holds the link to the truck beside his',
    make: 'J1939',
    lives: {
      Dale: '6:49; drives to the yard; gets into Truck 118; signs in; on duty; drives to the port, in traffic; on duty; 8 minutes; somebody moves his truck; buys fuel; 25 minutes',
      Renee:
        '6:40; drives to the yard; gets into Truck 124; signs in; on duty; drives to the port; stops the engine; the phone sleeps; 50 minutes; looks at the phone; drives to the mill',
    },
  },
  {
    so: 'whose left phones have told his rest for a night rests at home on each that he takes again, and his truck keeps its odometer',
    make: 'J1939',
    lives: {
      Dale: '6:33; gets into his car; drives to the yard; gets out; gets into Truck 118; looks at the phone; signs in; on duty; 3 minutes; drives to the mill, in traffic; 5 minutes; takes his other phone; 19 minutes; drives to the quarry; 5 minutes; signs in on his other phone; 19 minutes; signs in on his phone; stops the engine; on duty; 5 minutes; drives to the yard; 12 minutes; off duty; 1 minutes; gets out; gets into his car; drives to home; gets out; looks at the phone; off duty; 5 minutes; the phone sleeps; 11:17 next day',
    },
  },
  {
    so: 'in a team, who has slept while the other one drove has slept where their truck stood when he lay down',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; sleeper; rides along to the yard; off duty; gets out; gets into his car; drives to home; gets out; the phone sleeps; 6:00 next day; gets into his car; drives to the yard; gets out; gets into Truck 118; looks at the phone; on duty; 10 minutes; drives to the mill; sleeper; leaves the wheel; 3 minutes; the phone sleeps',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the yard; off duty; 2 minutes; gets out; gets into his car; drives to home; gets out; the phone sleeps; 6:00 next day; gets into his car; drives to the yard; gets out; gets in beside Dale; looks at the phone; sleeper; the phone sleeps; takes the wheel; looks at the phone; on duty; 15 minutes',
    },
  },
  {
    so: 'in a team, too, where others move the truck behind his halt, his drive is without their miles',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; sleeper; rides along to the yard; off duty; gets out; gets into his car; drives to home',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the quarry; 5 minutes; drives to the yard; somebody moves his truck; off duty; 1 minutes',
    },
  },
  {
    so: 'in a team, too, what the other one has driven is driven while he was carried along, and his rest before that keeps its odometer',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; sleeper; rides along to the yard; off duty; gets out; gets into his car; drives to home; gets out; the phone sleeps; 6:00 next day; gets into his car; drives to the yard; gets out; gets into Truck 118; looks at the phone; on duty; 10 minutes; drives to the port; sleeper; leaves the wheel; 3 minutes; the phone sleeps',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the yard; off duty; 2 minutes; gets out; gets into his car; drives to home; gets out; the phone sleeps; 6:00 next day; gets into his car; drives to the yard; gets out; gets in beside Dale; looks at the phone; sleeper; 5 minutes; off duty; the phone sleeps; takes the wheel; looks at the phone; on duty; 15 minutes',
    },
  },
  {
    so: 'whose device is silent, and who changes phones as he halts, has driven these miles once he is back on his phone',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the quarry; 10 minutes; signs in on his other phone; 20 minutes; signs in on his phone; his device falls silent for 40 minutes; drives to the port; signs in on his other phone; 10 minutes',
    },
  },
  {
    so: 'who sets off while he is off duty beside a silent device drives by his log once it is heard, with the miles from there',
    make: 'J1939',
    lives: {
      Dale: '7:00; gets into his car; drives to the yard; gets out; gets into Truck 118; looks at the phone; signs in; on duty; 5 minutes; drives to the farm; 5 minutes; stops the engine; his device falls silent for 30 minutes; off duty; 20 minutes; drives to the port; 2 minutes; on duty; 5 minutes',
    },
  },
  {
    so: 'where his phone slept through a drive beside a silent device, and others moved the truck, he has rested there with its odometer',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the diner; on duty; 5 minutes; his device falls silent for 30 minutes; drives to the mill, and the phone sleeps after 0 minutes; somebody moves his truck; on duty; 2 minutes; stops the engine; 10 minutes; sleeper; 35 minutes; on duty; 2 minutes; drives to the diner; 3 minutes',
    },
  },
  {
    so: 'who had started work an hour ago did so with the odometer of then, also if his clock is back there for minutes',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 6 minutes; drives to the quarry; off duty; stops the engine; 12 minutes; on duty; 4 minutes; drives to the mill; 5 minutes; his clock is 22 minutes slow; 12 minutes',
    },
  },
  {
    so: 'whose clock was half an hour ahead for minutes works with the right odometer half an hour later',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 6 minutes; drives to the quarry; 5 minutes; his clock is 30 minutes fast; drives to the mill; off duty; stops the engine; 10 minutes; on duty; 32 minutes',
    },
  },
  {
    so: 'who rests where he has stopped the engine, and drives on as the app ends, has the miles of that drive, and has rested before them',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; on duty; 6 minutes; stops the engine; 26 minutes; sleeper; 38 minutes; on duty; drives to the port, and the app dies after 0 minutes; 9 minutes',
    },
  },
  {
    so: 'so has he whose phone sleeps on a long haul',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; on duty; 6 minutes; stops the engine; 26 minutes; sleeper; 38 minutes; on duty; drives to the far mill, and the phone sleeps after 0 minutes; 9 minutes; looks at the phone; 5 minutes',
    },
  },
  {
    so: 'who drives over midnight after his app has ended has the miles of each day',
    make: 'OBD-II',
    lives: {
      Dale: '20:38; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the mine, and the app dies after 3 minutes; 9 minutes',
    },
  },
])
