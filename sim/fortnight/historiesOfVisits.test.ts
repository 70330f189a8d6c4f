// What they have found of customers, borders and stop times.
import { holdAll } from './hold.ts'

holdAll([
  {
    so: 'who signs out and in again keeps the visits of his day',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the port; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the port; 10 minutes; drives to the yard; 9 minutes; off duty; gets out; signs out; 5 minutes; signs in',
    },
  },
  {
    so: 'whose app ends on the way to a customer is at work there, also if he has rested until he set off',
    make: 'OBD-II',
    lives: {
      Dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the quarry; 5 minutes; drives to the yard; off duty; 3 minutes; drives to the port, and the app dies after 1 minutes; 5 minutes',
    },
  },
  {
    so: 'who delivers abroad has the other country’s rules from the border on, and his own again on the way back, though his phone slept there',
    make: 'J1939',
    lives: {
      Dale: '6:00; is sent to the border, the farm, the border, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 6 minutes; drives to the border; 1 minutes; drives to the farm; the phone sleeps; 15 minutes; looks at the phone; drives to the border, and the phone sleeps after 2 minutes; 1 minutes; drives to the yard; 9 minutes',
    },
  },
  {
    so: 'who sleeps at the border on his way back has his own rules again in the morning',
    make: 'J1939',
    lives: {
      Dale: '7:00; is sent to the border, the mill, the border; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the border; 5 minutes; drives to the mill; 20 minutes; drives to the border; 9 minutes; sleeper; 9 minutes; stops the engine; the phone sleeps; 7:00 next day; looks at the phone; on duty; 5 minutes; drives to the yard; 9 minutes',
    },
  },
  {
    so: 'who parks at the border on his way back, and rides to his hotel, has crossed it',
    make: 'none',
    lives: {
      Dale: '7:00; is sent to the border, the farm, the border; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the border; 2 minutes; drives to the farm; 5 minutes; drives to the border; 4 minutes; off duty; 4 minutes; takes a taxi to the hotel; the phone sleeps; 6:26 next day; takes a taxi to Truck 118; looks at the phone; gets into Truck 118; on duty; 7 minutes',
    },
  },
  {
    so: 'who rests at a customer’s by his log, and whose app ends as he sets off, left then, and not when he opened it again miles from there',
    make: 'none',
    lives: {
      Dale: '6:00; is sent to the farm, the store; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the farm; 9 minutes; sleeper; 17 minutes; drives to the store, and the app dies after 1 minutes; 20 minutes',
    },
  },
  {
    so: 'who pulls up at a customer’s, and drives next door then, has been at both',
    make: 'none',
    lives: {
      Dale: '6:00; is sent to the store, the market; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the store; 9 minutes; pulls up; 9 minutes; drives to the market; 20 minutes; drives to the yard; 3 minutes',
    },
  },
  {
    so: 'who hears on Friday evening that he was also sent to the store, where he has been, has that visit on Monday',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the farm, the yard; gets into his car; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; has no network; drives to the farm; 3 minutes; is also sent to the store; drives to the store; 9 minutes; drives to the yard; 2 minutes; off duty; has a network; gets into his car; drives to home; 5 minutes; the phone sleeps; 7:00 in 3 days',
    },
  },
  {
    so: 'so he has if the phone wakes on Monday without a network, or his office has planned that day before',
    make: 'none',
    lives: {
      Dale: '6:00; is sent to the quarry; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the quarry; 6 minutes; has no network; is also sent to the port; drives to the port; 9 minutes; drives to the yard; off duty; has a network; 3 minutes; the phone sleeps; 6:00 in 3 days; has no network; is also sent to the store; looks at the phone; on duty; 20 minutes; drives to the store; 9 minutes; has a network',
      Renee:
        '6:00; is sent to the quarry; drives to the yard; gets into Truck 124; signs in; on duty; 3 minutes; drives to the quarry; 6 minutes; has no network; is also sent to the port; drives to the port; 9 minutes; drives to the yard; off duty; has a network; 3 minutes; the phone sleeps; 6:00 in 3 days; is sent to the store; looks at the phone; on duty; 20 minutes; drives to the store; 9 minutes',
    },
  },
  {
    so: 'who serves a stop hours early, before his phone has heard of it, and signs out has been there',
    make: 'none',
    lives: {
      Dale: '6:00; is sent to the store; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; has no network; is also sent to the mill; drives to the mill; 9 minutes; drives to the yard; off duty; has a network; 5 minutes; signs out',
    },
  },
  {
    so: 'who serves a stop hours early, before his phone has heard of it, has been there once he is nearly due',
    make: 'none',
    lives: {
      Dale: '6:00; is sent to the mill, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; has no network; is also sent to the quarry; drives to the quarry; 18 minutes; drives to the yard; off duty; has a network',
    },
  },
  {
    so: 'who signs out in the yard in which his day began, and comes back to it, hasn’t visited that yard',
    make: 'none',
    lives: {
      Dale: '6:00; is sent to the farm, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 6 minutes; signs out; 93 minutes; signs in; on duty; 6 minutes; drives to the farm; 9 minutes',
    },
  },
  {
    so: 'who comes through a jam to a customer while he rests by his log has that visit',
    make: 'IOSiX Wi-Fi',
    lives: {
      Dale: '6:00; is sent to the port, the quarry; drives to the yard; gets into Truck 118; signs in; 1 minutes; drives to the port; 7 minutes; the phone sleeps; 34 minutes; looks at the phone; off duty; 19 minutes; drives to the quarry, in traffic; 7 minutes',
    },
  },
  {
    so: 'who signs out over lunch at a customer’s has one visit there',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the mill, the farm, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 6 minutes; drives to the mill; 5 minutes; off duty; 2 minutes; signs out; 40 minutes; signs in; 1 minutes; on duty; 2 minutes; drives to the farm; 15 minutes; drives to the yard; 9 minutes; off duty; 3 minutes',
    },
  },
  {
    so: 'so has he if he signs out after half an hour of it',
    make: 'none',
    lives: {
      Dale: '6:00; is sent to the farm, the quarry; drives to the yard; gets into Truck 118; signs in; on duty; 6 minutes; drives to the farm; 3 minutes; off duty; 31 minutes; signs out; 32 minutes; signs in; on duty; 2 minutes; drives to the quarry; 9 minutes',
    },
  },
  {
    so: 'who signs out between two customers next door to each other has visited both',
    make: 'PT30',
    lives: {
      Dale: '6:00; is sent to the store, the market, the farm; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the store; 30 minutes; signs out; 20 minutes; signs in; 5 minutes; drives to the market; 8 minutes; drives to the farm; 5 minutes',
    },
  },
  {
    so: 'who takes another phone minutes after he has come to a stop has been there since he came',
    make: 'PT30',
    lives: {
      Dale: '6:00; is sent to the farm, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 6 minutes; drives to the farm; 3 minutes; signs in on his other phone; 46 minutes; drives to the yard; 12 minutes',
    },
  },
  {
    so: 'who changes phones at the scales and in his yard has left a customer when he drove off: no phone tells where the truck stood while another one had him',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the farm; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the scales; 4 minutes; signs in on his other phone; 14 minutes; signs in on his phone; drives to the farm; 12 minutes; drives to the yard; 4 minutes; signs in on his other phone; 12 minutes',
    },
  },
  {
    so: 'who comes to a stop without a network, and changes phones there, came when his first phone saw it',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the farm, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; has no network; drives to the farm; 4 minutes; signs in on his other phone; 19 minutes; signs in on his phone; drives to the yard; 4 minutes; has a network; 12 minutes',
    },
  },
  {
    so: 'so he did if his first phone is in his hand again for some minutes only',
    make: 'none',
    lives: {
      Dale: '6:00; is sent to the mill, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; has no network; drives to the mill; 9 minutes; signs in on his other phone; 5 minutes',
    },
  },
  {
    so: 'who signs in at a stop with another home terminal on his other phone has its visit and the next by the same clock, and crosses his border once',
    make: 'IOSiX',
    lives: {
      Dale: '6:00; is sent to the border, the farm, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the border; 5 minutes; drives to the farm; 5 minutes; signs in on his other phone in Eastern time; 10 minutes; drives to the yard; 8 minutes',
    },
  },
  {
    so: 'who takes a phone that he has last had in hand at yesterday’s customer left there when his other one says so',
    make: 'IOSiX',
    lives: {
      Dale: '7:00; is sent to the mill; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives to the mill; on duty; 6 minutes; signs in on his other phone; 29 minutes; signs in on his phone; drives to the yard; 5 minutes; off duty; 2 minutes; the phone sleeps; 7:00 next day; is sent to the farm; looks at the phone; on duty; 5 minutes; drives to the farm; 2 minutes; signs in on his other phone; 12 minutes',
    },
  },
  {
    so: 'who leaves a customer without a network, and changes phones twice in his yard, left when he drove off, also once he takes the other phone on the next day',
    make: 'J1939',
    lives: {
      Dale: '6:29; is sent to the port, the farm, the yard; drives to the yard; gets into Truck 118; signs in; on duty; drives to the port; 9 minutes; drives to the yard; 9 minutes; drives to the farm; has no network; 9 minutes; drives to the yard; signs in on his other phone; signs in on his phone; off duty; the phone sleeps; 7:00 next day; is sent to the mill; looks at the phone; on duty; 5 minutes; signs in on his other phone; 15 minutes',
    },
  },
])
