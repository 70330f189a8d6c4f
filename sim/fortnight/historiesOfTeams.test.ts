// What the random fortnights have found of two drivers, in one truck or beside each other.
import { holdAll } from './hold.ts'

// Hands holdAll a list of cases, each a rule in words, a make, and the days of two drivers as
// steps parted by semicolons. The two lives of a case tell one story from two sides, so a change
// in one usually needs its counterpart in the other: in the first case Renee drives to the mill
// and leaves the wheel, while Dale rides along to the mill, takes the wheel and drives on to the
// port. The order of steps within a life carries the case, as where the phone sleeps before she
// leaves the wheel. The steps keep one wording for both drivers, so Renee, too, gets into "his
// car".
holdAll([
  {
    so: 'who halts as her phone falls asleep, and rides on beside her colleague, has worked where she halted',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; sleeper; rides along to the mill; takes the wheel; on duty; 8 minutes; drives to the port; 10 minutes',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; the phone sleeps; leaves the wheel; 60 minutes; looks at the phone; 10 minutes',
    },
  },
  {
    so: 'whose co-driver is on duty, too, as they leave the yard has that drive, whoever’s phone sees it first',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; on duty; rides along to the port; 20 minutes',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 8 minutes; drives to the port; on duty; 10 minutes',
    },
  },
  {
    so: 'who has said that he drives, and leaves the wheel to his co-driver, is asked at the next stop: her drive stands in her log only',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; sleeper; rides along to the mill; takes the wheel; on duty; 8 minutes; leaves the wheel; 40 minutes',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 3 minutes; off duty; leaves the wheel; 3 minutes; takes the wheel; on duty; 3 minutes; drives to the port; 10 minutes',
    },
  },
  {
    so: 'whose app dies before he has answered who drove is asked again',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; sleeper; rides along to the mill; takes the wheel; on duty; 8 minutes; leaves the wheel; reads nothing for 30 minutes; 20 minutes; the app dies; 5 minutes; looks at the phone; 10 minutes',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 3 minutes; off duty; leaves the wheel; 3 minutes; takes the wheel; on duty; 3 minutes; drives to the port; 10 minutes',
    },
  },
  {
    so: 'whose app dies as he sets off is asked about that drive, though his co-driver has stayed On Duty, and her log has taken it for hers',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the store; 5 minutes; sleeper; leaves the wheel; 3 minutes; takes the wheel; looks at the phone; on duty; 8 minutes; drives to the quarry, and the app dies after 0 minutes; 8 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; takes the wheel; on duty; 5 minutes; drives to the port; 10 minutes; leaves the wheel; 3 minutes; 40 minutes',
    },
  },
  {
    so: 'what his phone has sent of the engine, that of his truck’s next driver doesn’t send again',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; drives to the yard; 3 minutes; off duty; the phone sleeps; 7 minutes; looks at the phone; 1 minutes; signs out; gets out',
      Renee:
        '7:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the port; 8 minutes',
    },
  },
  {
    so: 'what two phones have read from the engine’s device reaches the carrier once, though the first one sends it last',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; has no network; the phone sleeps; drives to the mill; drives to the yard; looks at the phone; 4 minutes; off duty; the phone sleeps; gets out',
      Renee:
        '7:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the port; 8 minutes',
    },
  },
  {
    so: 'who rests off duty beside his co-driver has none of her driving',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; off duty; leaves the wheel; rides along to the port; 10 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; takes the wheel; on duty; 3 minutes; drives to the port; 10 minutes',
    },
  },
  {
    so: 'who has slept beside his co-driver, and takes the wheel, has driven only his own miles',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; sleeper; the phone sleeps; takes the wheel; looks at the phone; on duty; 3 minutes; drives to the store; 10 minutes',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; sleeper; leaves the wheel; 20 minutes',
    },
  },
  {
    so: 'who rides home and still sleeps by his log, beside no device, drives his own miles the next day',
    make: 'none',
    lives: {
      Dale: '6:00; gets into his car; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 3 minutes; sleeper; leaves the wheel; 3 minutes; rides along to the yard; gets out; gets into his car; drives to home; gets out; off duty; 2 minutes; 6:00 next day; gets into his car; drives to the yard; gets out; gets into Truck 118; on duty; 3 minutes; drives to the mill; 9 minutes',
      Renee:
        '6:00; gets into his car; drives to the yard; gets in beside Dale; rides along to the mill; signs in; off duty; takes the wheel; on duty; 3 minutes; drives to the yard; 8 minutes; off duty; 2 minutes; gets out; gets into his car; drives to home; gets out; looks at the phone; off duty; 2 minutes; the phone sleeps',
    },
  },
  {
    so: 'who rests off duty beside his co-driver has that moment’s odometer for the day’s last, also if they go on for hours',
    make: 'PT30',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; rides along to the store; signs in; off duty; 3 minutes; takes the wheel; on duty; 3 minutes; drives to the port; 3 minutes; 60 minutes; drives to the yard; 3 minutes; off duty; 9 minutes; 7:00 next day; looks at the phone; 2 minutes',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the store; off duty; leaves the wheel; 3 minutes; rides along to the yard; 9 minutes; 7:00 next day; looks at the phone; 2 minutes',
    },
  },
  {
    so: 'whose phone has slept until his co-driver halts, and who takes the wheel then, works there with one odometer',
    make: 'none',
    lives: {
      Dale: '6:00; gets into his car; drives to the yard; gets out; gets in beside Renee; signs in; sleeper; rides along to the port; 3 minutes; rides along to the yard; gets out; gets into his car; drives to home; gets out; off duty; the phone sleeps; 6:00 next day; gets into his car; drives to the yard; gets out; gets in beside Renee; rides along to the store; takes the wheel; looks at the phone; on duty; 8 minutes; sleeper; 2 minutes',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port; 3 minutes; drives to the yard; 7 minutes; off duty; the phone sleeps; 6:15 next day; looks at the phone; on duty; 3 minutes; drives to the store; 2 minutes; sleeper; leaves the wheel; 3 minutes',
    },
  },
  {
    so: 'whose app ends on the way has driven: the next drive is the other one’s, also if she stays on duty',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the store; 7 minutes; sleeper; leaves the wheel; 3 minutes; takes the wheel; on duty; 2 minutes; drives to the yard; 4 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; the phone sleeps; takes the wheel; looks at the phone; on duty; 5 minutes; drives to the port, and the app dies after 1 minutes; 10 minutes; leaves the wheel; 3 minutes; rides along to the yard; off duty; 5 minutes',
    },
  },
  {
    so: 'whose phone finds out miles later which truck he drives has driven these miles, too',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; sleeper; takes the wheel; on duty; 6 minutes; drives to the port; 10 minutes',
      Renee:
        '6:00; drives to the yard; gets into Truck 124; signs in; takes Truck 124 by the manifest; on duty; 3 minutes; sleeper; leaves the wheel; 30 minutes',
    },
  },
  {
    so: 'who takes the wheel again after lunch has his drives, however long the carrier takes his co-driver for the one who drives',
    make: 'none',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; off duty; takes the wheel; on duty; 3 minutes; drives to the store; 5 minutes; off duty; 15 minutes; on duty; 3 minutes; drives to the port; 10 minutes; drives to the quarry; 10 minutes',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; has no network; sleeper; leaves the wheel',
    },
  },
  {
    so: 'who rides home before his co-driver has a network has left the truck with its own odometer, as the carrier hears on the next morning',
    make: 'PT30',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; sleeper; takes the wheel; on duty; 3 minutes; drives to the store; 8 minutes; sleeper; leaves the wheel; the phone sleeps; rides along to the yard; gets into his car; drives to home; looks at the phone; off duty; 2 minutes; the phone sleeps; 6:00 next day; looks at the phone; 5 minutes',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; sleeper; leaves the wheel; 2 minutes; takes the wheel; on duty; 3 minutes; has no network; drives to the yard; off duty; 10 minutes; has a network; 6 minutes; the phone sleeps',
    },
  },
  {
    so: 'who takes the wheel again, and hears no engine, goes on with the odometer to which his co-driver has driven',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 8 minutes; off duty; leaves the wheel; 2 minutes; takes the wheel; on duty; 3 minutes; drives to the yard; 10 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; takes the wheel; on duty; 3 minutes; drives to the farm; 8 minutes; off duty; 15 minutes; his device falls silent for 30 minutes; leaves the wheel; 30 minutes',
    },
  },
  {
    so: 'whose phone falls asleep with a full minute, as his co-driver sets off, was at work where they stood',
    make: 'IOSiX',
    lives: {
      Dale: '7:07; gets into his car; drives to the yard; gets out; gets into Truck 124; looks at the phone; signs in; takes Truck 124 by Start My Day; on duty; 18 minutes; drives to the mill; on duty; 2 minutes; the phone sleeps; 28 minutes; looks at the phone; sleeper; leaves the wheel; 3 minutes; takes the wheel; looks at the phone; on duty; 2 minutes; drives to the port; 13 minutes; off duty; leaves the wheel; 3 minutes',
      Renee:
        '7:07; gets into his car; drives to the yard; gets out; gets in beside Dale; looks at the phone; signs in; takes Truck 124 by Start My Day; sleeper; the phone sleeps; takes the wheel; looks at the phone; on duty; 6 minutes; drives to the store; on duty; 4 minutes; buys fuel, photographs the receipt; stops the engine; 1 minutes; leaves the wheel; 3 minutes; the phone sleeps; takes the wheel; looks at the phone; 3 minutes',
    },
  },
  {
    so: 'who changes phones and back before he drives on has none of the miles that his co-driver drove before',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port; 1 minutes; off duty; leaves the wheel; 3 minutes; takes the wheel; on duty; 8 minutes; signs in on his other phone; 10 minutes; signs in on his phone; drives to the farm; 12 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; takes the wheel; on duty; 8 minutes; drives to the quarry; on duty; 3 minutes; off duty; leaves the wheel; 3 minutes',
    },
  },
  {
    so: 'whose app ends at the wheel beside his co-driver is asked what he did: the other phone has read the device',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the port; 7 minutes; sleeper; leaves the wheel; 3 minutes; takes the wheel; on duty; 8 minutes; drives to the yard, and the app dies after 3 minutes; 8 minutes; off duty; 2 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; off duty; takes the wheel; on duty; 6 minutes; off duty; leaves the wheel; 3 minutes; rides along to the yard; gets out',
    },
  },
  {
    so: 'what nobody has claimed in a truck is listed for its next driver, too, though he drove another one meanwhile',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; off duty; 3 minutes; drives to the farm; on duty; 5 minutes; drives to the yard; off duty; 3 minutes; gets out; the phone sleeps',
      Renee:
        '6:00; drives to the yard; gets into Truck 124; signs in; on duty; 3 minutes; drives to the farm; on duty; 5 minutes; drives to the yard; off duty; 3 minutes; gets out; the phone sleeps; 6:00 next day; looks at the phone; gets into Truck 118; takes Truck 118 by the manifest; on duty; 5 minutes',
    },
  },
  {
    so: 'who says in a team that he sleeps is in their truck by his log: his day there ends with what she has driven since he went off duty',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; sleeper; takes the wheel; on duty; 3 minutes; drives to the yard; 8 minutes; off duty; leaves the wheel; gets out; gets into his car; drives to home; gets out; 23:55; sleeper; 8 minutes',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 9 minutes; sleeper; leaves the wheel; 30 minutes; takes the wheel; off duty; 5 minutes; drives privately to the quarry; 20 minutes; drives privately to the yard',
    },
  },
  {
    so: 'whose app ends in the berth without a network finds his hours there as they were',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port; 3 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; has no network; 4 minutes; the app dies; 1 minutes; looks at the phone; 5 minutes',
    },
  },
  {
    so: 'who buys fuel as her co-driver sets off is told to wait while her phone takes her for the driver',
    make: 'J1939',
    lives: {
      Dale: '6:03; gets into his car; drives to the yard; gets out; gets into Truck 118; looks at the phone; signs in; on duty; 11 minutes; sleeper; leaves the wheel; 10 minutes; takes the wheel; looks at the phone; on duty; 2 minutes; drives to the store; 4 minutes; off duty; 2 minutes',
      Renee:
        '6:03; gets into his car; drives to the yard; gets out; gets in beside Dale; looks at the phone; signs in; off duty; takes the wheel; looks at the phone; on duty; 3 minutes; drives to the port; on duty; 4 minutes; leaves the wheel; 3 minutes; enters a fuel; enters a delivery; rides along to the store; off duty; 2 minutes',
    },
  },
  {
    so: 'where the truck’s device was silent as he set off, his drive begins with the odometer of its last halt',
    make: 'IOSiX',
    lives: {
      Dale: 'drives to the yard; gets into Truck 118; signs in; on duty; 8 minutes; drives to the port; on duty; 3 minutes; sleeper; leaves the wheel; 3 minutes; takes the wheel; on duty; 5 minutes; drives to the farm; 10 minutes',
      Renee:
        'drives to the yard; gets in beside Dale; signs in; off duty; takes the wheel; on duty; 4 minutes; drives to the quarry; 5 minutes; his device falls silent for 30 minutes; off duty; 20 minutes; leaves the wheel; 3 minutes',
    },
  },
  {
    so: 'who had driven by his own tap, and whose app ended in the berth, has none of his co-driver’s driving',
    make: 'IOSiX',
    lives: {
      Dale: 'drives to the yard; gets into Truck 118; signs in; on duty; 9 minutes; drives to the store; on duty; sleeper; leaves the wheel; 3 minutes; takes the wheel; on duty; 4 minutes; drives to the quarry; on duty; 50 minutes; sleeper; leaves the wheel; 9 minutes',
      Renee:
        'drives to the yard; gets in beside Dale; signs in; sleeper; takes the wheel; on duty; 2 minutes; taps driving; drives to the port; 9 minutes; leaves the wheel; 3 minutes; the app dies; takes the wheel; looks at the phone; on duty; 8 minutes',
    },
  },
  {
    so: 'whose next phone doesn’t know of her drive without a network is asked what she did, also in her colleague’s truck',
    make: 'none',
    lives: {
      Dale: 'drives to the yard; gets into Truck 118; signs in; on duty; 13 minutes; drives to the mill; 3 minutes; sleeper; leaves the wheel; 3 minutes; takes the wheel; 3 minutes',
      Renee:
        'drives to the yard; gets in beside Dale; signs in; sleeper; takes the wheel; on duty; 7 minutes; in 5 minutes has no network; drives to the store; 3 minutes; off duty; 26 minutes; signs in on his other phone; 20 minutes; signs in on his phone; on duty; 3 minutes; leaves the wheel',
    },
  },
  {
    so: 'who has driven, and rests at that stop after her phone has slept, hasn’t ridden there: she is asked nothing, and the next drive is her co-driver’s',
    make: 'IOSiX Wi-Fi',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port; sleeper; leaves the wheel; 3 minutes; takes the wheel; on duty; 6 minutes; drives to the farm; on duty; 10 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; takes the wheel; on duty; 5 minutes; drives to the quarry; 5 minutes; the phone sleeps; 38 minutes; looks at the phone; sleeper; 22 minutes; on duty; 2 minutes; leaves the wheel; 33 minutes',
    },
  },
  {
    so: 'who takes the wheel while the truck’s device is silent has none of the miles that his co-driver has driven so, also once it speaks again',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port; 5 minutes; sleeper; leaves the wheel; 3 minutes; takes the wheel; on duty; 2 minutes; drives to the farm; 10 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; takes the wheel; on duty; 5 minutes; in 0 minutes his device falls silent for 30 minutes; drives to the quarry; on duty; 10 minutes; leaves the wheel; 30 minutes',
    },
  },
  {
    so: 'whose co-driver’s app ends as she sets off has her driving in his log until it runs again: he has stayed on duty',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; 5 minutes; leaves the wheel; 40 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; takes the wheel; on duty; 5 minutes; drives to the port, and the app dies after 0 minutes, for 8; on duty; 10 minutes',
    },
  },
  {
    so: 'whose phone sleeps while she waits in the yard for her truck isn’t asked what she did',
    make: 'J1939',
    lives: {
      Dale: '6:45; gets into his car; drives to the yard; gets out; gets in beside Renee; signs in; sleeper; rides along to the mill; 10 minutes',
      Renee:
        '6:45; gets into his car; drives to the yard; gets out; signs in; on duty; 18 minutes; the phone sleeps; 37 minutes; looks at the phone; 5 minutes; gets into Truck 118; 10 minutes; drives to the mill; 10 minutes',
    },
  },
  {
    so: 'who works in the yard while her co-driver’s truck stands elsewhere, running, was in the yard, also once her phone has read its device',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; gets into his car; drives to the yard; gets out; gets into Truck 118; looks at the phone; signs in; on duty; 9 minutes; drives to the farm; on duty; 3 minutes; sleeper; the phone sleeps; 55 minutes; drives to the yard; gets out; gets into his car; drives to home; 20 minutes; looks at the phone; off duty',
      Renee:
        '6:01; gets into his car; drives to the yard; gets out; gets in beside Dale; looks at the phone; signs in; on duty; 2 minutes; off duty; gets out; gets into his car; drives to home; gets out; looks at the phone; 6:55; gets into his car; drives to the yard; gets out; looks at the phone; on duty; 5 minutes; off duty; 45 minutes; gets into Truck 118; on duty; 45 minutes',
    },
  },
  {
    so: 'who has ridden along on duty, and says on his next phone that he was at work, was so where his log had him',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port; 5 minutes; leaves the wheel; 40 minutes; takes the wheel; on duty; 8 minutes; stops the engine; 15 minutes; takes his other phone; 3 minutes; drives to the yard; 9 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; 30 minutes; takes the wheel; on duty; 2 minutes; drives to the quarry; on duty; 3 minutes; off duty; leaves the wheel; 60 minutes',
    },
  },
  {
    so: 'who moves the truck while he rests finds that drive in the list an hour later: until then, it may be his co-driver’s',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 9 minutes; drives to the farm; on duty; 3 minutes; sleeper; the phone sleeps; 40 minutes; drives to the yard; gets out; 20 minutes; looks at the phone; off duty',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; on duty; 2 minutes; off duty; gets out; 6:45; on duty; 5 minutes; off duty; 35 minutes; gets into Truck 118; on duty; 15 minutes',
    },
  },
  {
    so: 'who slept while her co-driver set off has last night’s odometer at midnight, though the device was silent',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; drives to the port; off duty; leaves the wheel; stops the engine; the phone sleeps; 6:00 next day; looks at the phone; takes the wheel; on duty; 5 minutes; drives to the quarry; on duty; 30 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; takes the wheel; 30 minutes; stops the engine; 5:45 next day; on duty; 3 minutes; his device falls silent for 30 minutes; sleeper; leaves the wheel; 60 minutes; on duty',
    },
  },
  {
    so: 'who takes the wheel behind a drive that his phone slept through has only his own miles',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port; drives to the yard; off duty; gets out; gets into his car; drives to home; the phone sleeps; 6:00 next day; gets into his car; drives to the yard; gets out; gets in beside Renee; rides along to the mill; looks at the phone; sleeper; takes the wheel; on duty; 5 minutes; drives to the store; on duty; 10 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; 30 minutes; off duty; gets out; gets into his car; drives to home; the phone sleeps; 6:00 next day; gets into his car; drives to the yard; gets out; gets into Truck 118; looks at the phone; on duty; 10 minutes; his device falls silent for 30 minutes; drives to the mill; off duty; leaves the wheel; 20 minutes',
    },
  },
  {
    so: 'two drivers who have both said that they drive are asked who drove, also if one of their phones finds its network again only on the way',
    make: 'J1939',
    lives: {
      Dale: '6:00; drives to the yard; gets in beside Renee; signs in; off duty; 5 minutes; takes the wheel; looks at the phone; on duty; 8 minutes; drives to the port; on duty; 8 minutes; leaves the wheel; has no network; 9 minutes; has a network; 8 minutes; off duty; 10 minutes',
      Renee:
        '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 4 minutes; leaves the wheel; 3 minutes; takes the wheel; looks at the phone; on duty; 3 minutes; drives to the yard; 7 minutes; off duty; 10 minutes',
    },
  },
  {
    so: 'who sleeps beside her co-driver on the first long haul has begun her day where she got in',
    make: 'PT30',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the far mill; on duty; 6 minutes; off duty; leaves the wheel; 20 minutes',
      Renee:
        '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; takes the wheel; on duty; 5 minutes; drives to the store; on duty; 10 minutes',
    },
  },
])
