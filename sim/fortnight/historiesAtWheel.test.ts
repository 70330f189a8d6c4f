// What drivers tap around a halt, and phones that sleep or lose their app while they work and drive.
import { test } from 'vitest'
import { holds } from './hold.ts'
import type { World } from './world.ts'

type History = { so: string; dale: string; renee?: string; makes?: World['make'][] }

const COMES = '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes'
const BESIDE = '6:00; drives to the yard; gets in beside Renee; signs in; sleeper'
const IN_YARD = `6:00; is sent to the mill, the yard; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes;
  drives to the mill; 9 minutes; drives to the yard; 12 minutes`
const SETS_OFF = 'in 0 minutes drives to the far mill; 1 minute'
const TAKES_OVER =
  '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; takes the wheel; on duty; 2 minutes'
const EACH: World['make'][] = ['IOSiX', 'OBD-II', 'J1939', 'none']

const HISTORIES: History[] = [
  {
    so: 'an officer is told the truth by a phone without a network, which has slept and lost the app',
    dale: `${COMES}; drives to the mill, and the app dies after 3 minutes; 1 minutes; is stopped by an officer; sleeper; stops the engine;
      the phone sleeps; 7:00 next day; is sent to the port; gets into Truck 118; looks at the phone; on duty; 12 minutes;
      drives to the port, and the phone sleeps after 2 minutes; is stopped by an officer`,
    makes: ['IOSiX', 'OBD-II', 'none'],
  },
  {
    so: 'who unloads while his app is dead has worked',
    dale: `${COMES}; 16 minutes; the app dies; 89 minutes; looks at the phone; 6 minutes`,
  },
  {
    so: 'who drives for himself while his device is silent has those miles behind him when he goes on duty',
    dale: '6:00; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; drives privately to the store; 5 minutes; his device falls silent for 30 minutes; drives privately to the yard; 5 minutes; on duty; 5 minutes',
    makes: ['IOSiX'],
  },
  {
    so: 'who drives on off duty while his device is silent still rests by his log',
    dale: `${COMES}; drives to the farm; 5 minutes; his device falls silent for 30 minutes; off duty; 5 minutes; drives to the port; 30 minutes; on duty; 5 minutes`,
    makes: ['J1939', 'OBD-II'],
  },
  {
    so: 'who signs yesterday as he opens the app, after a drive over midnight without it, is asked first',
    dale: `17:30; drives to the yard; gets into Truck 118; signs in; on duty; 29 minutes; drives to the far mill; on duty; 3 minutes;
      sleeper; 51 minutes; on duty; drives to the mine, and the app dies after 0 minutes; looks at the phone; certifies yesterday;
      on duty; 3 minutes; stops the engine; 60 minutes; off duty; 20 minutes`,
    makes: ['OBD-II'],
  },
  {
    so: 'who taps Driving, and sets off a quarter of an hour later, is back on duty until then',
    dale: `${COMES}; taps driving; 14 minutes; drives to the mill; 8 minutes`,
    makes: ['PT30', 'none'],
  },
  {
    so: 'who loses his app in traffic, three minutes before he arrives, is asked what he did',
    dale: 'gets into his car; drives to the yard; signs in; gets into Truck 124; drives to the mill, in traffic; drives to the store, in traffic, and the app dies after 3 minutes, for 10',
    makes: ['OBD-II'],
  },
  {
    so: 'who has parked a minute ago, and rides home in his car, is shown no unidentified drive',
    dale: `${COMES}; drives to the port; 5 minutes; off duty; enters a note; drives privately to the yard; gets out; the phone sleeps; gets into his car; drives to home; gets out; looks at the phone; off duty; 3 minutes`,
    makes: ['OBD-II'],
  },
  {
    so: 'who has driven for himself off duty is shown to the officer where he has come',
    dale: `${COMES}; off duty; 10 minutes; drives privately to the store; 5 minutes`,
    makes: ['J1939', 'none'],
  },
  {
    so: 'who has hardly halted, and drives on for himself, has driven to there at work',
    dale: `${COMES}; drives to the mill; drives privately to the store; 5 minutes`,
    makes: ['IOSiX'],
  },
  {
    so: 'whose app dies as he drives to a customer’s off duty has come there when he did, not when he goes to work',
    dale: '6:00; is sent to the mill; drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes; off duty; drives to the mill, and the app dies after 3 minutes; 20 minutes; on duty; 5 minutes',
    makes: ['IOSiX'],
  },
  {
    so: 'who drives on for less than four minutes in a forgotten rest needn’t find that drive listed',
    dale: `${COMES}; drives to the scales; off duty; 5 minutes; drives to the diner; 1 minutes; on duty; 37 minutes`,
  },
  {
    so: 'whose phone falls asleep some minutes before he halts has worked at that dock, not on the road',
    dale: `${COMES}; drives to the quarry, and the phone sleeps after 6 minutes, for 15; on duty; 5 minutes`,
    makes: ['IOSiX', 'J1939'],
  },
  {
    so: 'whose app dies on the way has driven all the miles, too',
    dale: '6:00; drives to the yard; gets into Truck 207; signs in; the phone sleeps; 11 minutes; looks at the phone; on duty; 7 minutes; takes Truck 124 by an inspection; gets out; gets into Truck 124; drives to the store, and the app dies after 5 minutes, for 2; 10 minutes',
    makes: ['none'],
  },
  {
    so: 'who has driven on after lunch still off duty, works the next morning with the odometer with which he drives on',
    dale: `${COMES}; drives to the diner; 2 minutes; off duty; 39 minutes; drives to the quarry; 2 minutes; drives to the yard; 5:58 next day; looks at the phone; on duty; 3 minutes; drives to the port; 9 minutes`,
    makes: ['none'],
  },
  {
    so: 'whose phone sleeps on the last drive of the day has left his truck with all its miles by the next morning',
    dale: '6:00; drives to the yard; gets into Truck 124; signs in; takes Truck 124 by the manifest; sleeper; 6 minutes; drives to the quarry; 3 minutes; the phone sleeps; drives to the yard; gets into his car; drives to home; gets out; looks at the phone; off duty; 4 minutes; the phone sleeps; 6:00 next day; gets into his car; drives to the yard; gets into Truck 124; looks at the phone; 3 minutes; on duty; 15 minutes; drives to the mill; 9 minutes',
    makes: ['IOSiX Wi-Fi'],
  },
  {
    so: 'who taps Driving, and doesn’t set off, has worked, also while his app is dead',
    dale: `${COMES}; drives to the mill; 9 minutes; taps driving; 1 minutes; stops the engine; the app dies; 48 minutes; looks at the phone; sleeper; 5 minutes`,
    makes: ['none'],
  },
  {
    so: 'whose phone sleeps on the road, and wakes as the truck halts, has driven to there',
    dale: `${COMES}; drives to the port; 10 minutes; on duty; 8 minutes; drives to the quarry, and the phone sleeps after 5 minutes, for 10; on duty; 6 minutes`,
    makes: ['OBD-II', 'J1939'],
  },
  {
    so: 'whose phone sleeps at a stop for five minutes, and who sets off as it wakes, has worked there',
    dale: `${COMES}; drives to the mill; 5 minutes; stops the engine; the phone sleeps; 5 minutes; looks at the phone; drives to the quarry; 8 minutes`,
    makes: ['J1939'],
  },
  {
    so: 'whose phone sleeps amid a slow drive is asked about the minutes that his log lacks',
    dale: `${COMES}; drives to the port; 8 minutes; drives to the mill, in traffic, and the phone sleeps after 5 minutes, for 11; 10 minutes`,
    makes: ['J1939'],
  },
  {
    so: 'who drives on after lunch, still off duty by his log, and signs out at the next stop, has one visit there',
    dale: `6:00; is sent to the port, the store, the mill; drives to the yard; gets into Truck 118; signs in; on duty; 9 minutes; drives to the port; 7 minutes; off duty; 12 minutes;
      drives to the store; 10 minutes; signs out; 29 minutes; signs in; on duty; 5 minutes; drives to the mill; 12 minutes`,
    makes: ['IOSiX'],
  },
  {
    so: 'who begins his day at a customer’s, and signs out there for half an hour, has one visit, too',
    dale: `6:00; is sent to the port; drives to the yard; gets into Truck 118; signs in; on duty; 9 minutes; drives to the port; 12 minutes; off duty; 5 minutes;
      takes a taxi to the hotel; the phone sleeps; 6:00 in 3 days; is sent to the port, the store, the farm; takes a taxi to Truck 118; gets into Truck 118;
      looks at the phone; on duty; 15 minutes; signs out; 34 minutes; signs in; on duty; 5 minutes; drives to the store; 10 minutes`,
    makes: ['J1939'],
  },
  {
    so: 'and so has she whose co-driver sleeps in the berth',
    dale: `${COMES}; drives to the port; 10 minutes; sleeper; leaves the wheel; 30 minutes`,
    renee:
      '6:00; drives to the yard; gets in beside Dale; signs in; sleeper; 40 minutes; takes the wheel; on duty; 8 minutes; drives to the quarry, and the phone sleeps after 5 minutes, for 10; on duty; 6 minutes',
    makes: ['J1939'],
  },
  {
    so: 'who has driven to a stop while neither app nor device ran sets off from there with those miles',
    dale: `${COMES}; the phone saves power; drives to the port; 7 minutes; his device falls silent for 40 minutes; drives to the store, and the app dies after 1 minutes;
      25 minutes; drives to the yard; 25 minutes`,
    makes: ['IOSiX Wi-Fi'],
  },
  {
    so: 'who drives a truck for himself that he has not named adds nothing to the odometer of the one that he has',
    dale: '6:00; drives to the yard; gets into Truck 207; signs in; on duty; 3 minutes; drives privately to the store; 5 minutes',
    makes: ['IOSiX', 'OBD-II'],
  },
  {
    so: 'who sets off as his device falls silent has driven all the way',
    dale: `${COMES}; drives to the yard; 4 minutes; drives to the diner; 2 minutes; his device falls silent for 5 minutes; drives to the quarry; 1 minutes;
      drives to the yard; 9 minutes`,
  },
  {
    so: 'who drives on when his app is opened again is driving',
    dale: `${COMES}; ${SETS_OFF}; the app dies; 70 minutes; looks at the phone; 30 minutes`,
    makes: ['IOSiX', 'J1939'],
  },
  {
    so: 'who drove when his app died is asked how far, where no device remembers it, and for each time anew',
    dale: `${COMES}; ${SETS_OFF}; the app dies; 37 minutes; looks at the phone; 11 minutes; the app dies; 29 minutes; looks at the phone; 30 minutes`,
    makes: ['none', 'OBD-II'],
  },
  {
    so: 'who rides home at work, and loses his app on the way, has worked then, also if he is asked twice about it',
    dale: `${COMES}; drives to the mill; 8 minutes; drives to the yard; 3 minutes; gets into his car; drives to the port, and the app dies after 3 minutes;
      9 minutes; off duty; the phone sleeps; 6:00 next day; gets into his car; drives to the yard; gets into Truck 118; looks at the phone; 3 minutes; on duty; 5 minutes`,
    makes: ['OBD-II', 'J1939'],
  },
  {
    so: 'who closes the app before he has answered that is asked until he has, and then not once more',
    dale: `${COMES}; reads nothing for 80 minutes; drives to the port, and the app dies after 6 minutes, for 29; looks at the phone; the app dies;
      3 minutes; looks at the phone; 20 minutes; the app dies; 8 minutes; looks at the phone; 30 minutes; the app dies; 8 minutes; looks at the phone;
      3 minutes`,
    makes: ['none', 'OBD-II'],
  },
  {
    so: 'who closes it for the night is asked in the morning, though he rests by then',
    dale: `${COMES}; reads nothing for 60 minutes; drives to the port, and the app dies after 6 minutes, for 29; off duty; the app dies;
      6:00 next day; looks at the phone; 5 minutes`,
    makes: ['none'],
  },
  {
    so: 'who arrives as his phone wakes, and works there while it sleeps again, isn’t asked what he did then',
    dale: `${COMES}; drives to the mill, and the phone sleeps after 2 minutes; 1 minute; the phone sleeps; 23 minutes; looks at the phone; drives to the store; 5 minutes`,
    makes: ['OBD-II'],
  },
  {
    so: 'who halts, and drives on while his phone sleeps for some minutes, has driven all the time',
    dale: `${COMES}; drives to the mill; 3 minutes; the phone sleeps; 1 minute; in 0 minutes drives to the port; 4 minutes; looks at the phone; 16 minutes`,
    makes: ['OBD-II'],
  },
  {
    so: 'who drove from dock to dock while his phone slept has driven all of that way, also if it woke for some seconds on the road',
    dale: `${COMES}; drives to the quarry; 20 minutes; the phone sleeps; 2 minutes; in 0 minutes drives to the port; 8 minutes; looks at the phone;
      1 minute; the phone sleeps; 9 minutes; looks at the phone; 8 minutes`,
    makes: ['OBD-II'],
  },
  {
    so: 'who is at a dock while no app runs, and drives off as he opens it, is asked nothing',
    dale: `${COMES}; 14 minutes; the app dies; 30 minutes; looks at the phone; drives to the mill; 9 minutes`,
    makes: ['none', 'OBD-II'],
  },
  {
    so: 'who taps Off Duty before he answers what he did rests since that tap',
    dale: `${COMES}; 16 minutes; the app dies; 89 minutes; reads nothing for 20 minutes; looks at the phone; 3 minutes; off duty; 30 minutes`,
  },
  {
    so: 'who halts drives for six minutes more, and no longer if his app ends meanwhile',
    dale: `${COMES}; drives to the mill; 4 minutes; the app dies; 3 minutes; looks at the phone; 9 minutes`,
    makes: EACH,
  },
  {
    so: 'also if he sets off again a minute after he has opened it',
    dale: `${COMES}; drives to the mill; 5 minutes; the app dies; 5 minutes; looks at the phone; 1 minute; drives to the port; 9 minutes`,
    makes: ['J1939'],
  },
  {
    so: 'also if his phone was locked at the end of them, and he taps Off Duty as soon as he looks at it',
    dale: `${COMES}; drives to the mill; 5 minutes; the phone sleeps; 6 minutes; looks at the phone; off duty; 10 minutes`,
  },
  {
    so: 'who arrives three minutes after his app has ended has driven these minutes, too',
    dale: `${COMES}; drives to the mill, and the app dies after 2 minutes, for 10; 8 minutes`,
    makes: ['IOSiX', 'PT30'],
  },
  {
    so: 'whose app ends as he drives off asleep by his log is shown that drive once it is opened again',
    dale: `${COMES}; drives to the mill; 5 minutes; sleeper; 20 minutes; drives to the yard, and the app dies after 0 minutes, for 14; 20 minutes`,
  },
  {
    so: 'whose phone falls asleep on that way is shown all of it, also where no device remembers it',
    dale: `${COMES}; drives to the mill; 5 minutes; sleeper; 20 minutes; drives to the quarry, and the phone sleeps after 3 minutes; 20 minutes`,
    makes: ['OBD-II'],
  },
  {
    so: 'also if it sleeps for some minutes amid it',
    dale: `${COMES}; drives to the mill; 5 minutes; sleeper; 20 minutes; drives to the quarry, and the phone sleeps after 3 minutes, for 4; 20 minutes`,
    makes: ['J1939'],
  },
  {
    so: 'what he enters for last evening was at his hotel, also if his phone has slept again since',
    dale: `${COMES}; drives to the mill; off duty; 9 minutes; takes a taxi to the hotel; the phone sleeps; 6:00 next day; takes a taxi to Truck 118;
      looks at the phone; on duty; 3 minutes; the phone sleeps; 10 minutes; looks at the phone; enters on duty for yesterday 11:00-12:00; 2 minutes`,
  },
  {
    so: 'who pulls up into his place after he has tapped Off Duty rests there',
    dale: `${COMES}; drives to the mill; off duty; 1 minute; pulls up; 9 minutes`,
    makes: EACH,
  },
  {
    so: 'who does so in the evening, alone, isn’t asked in the morning who drives',
    dale: `${COMES}; drives to the mill; 2 minutes; sleeper; 2 minutes; pulls up; 5 minutes; the phone sleeps; 6:00 next day; looks at the phone; on duty;
      5 minutes`,
  },
  {
    so: 'who taps Off Duty at speed rests once the truck stands',
    dale: `${COMES}; in 0 minutes drives to the mill; 4 minutes; off duty; 9 minutes`,
    makes: EACH,
  },
  {
    so: 'who taps it as he rolls in does, although the phone sleeps by then',
    dale: `${COMES}; drives to the mill, rolling in off duty; the phone sleeps; 6:00 next day; looks at the phone; 5 minutes`,
  },
  {
    so: 'although he has closed the app',
    dale: `${COMES}; drives to the mill, rolling in off duty; the app dies; 40 minutes; looks at the phone; 5 minutes`,
  },
  {
    so: 'and although he has closed it for the night',
    dale: `${COMES}; drives to the mill, rolling in off duty; the app dies; 6:00 next day; looks at the phone; 5 minutes`,
  },
  {
    so: 'who taps On Duty as he rolls in works once the truck stands',
    dale: `${COMES}; drives to the mill, rolling in on duty; 12 minutes`,
  },
  {
    so: 'who taps On Duty and drives off drives on where neither engine nor satellites are heard',
    dale: `${COMES}; drives to the mill; his phone finds no satellites; off duty; stops the engine; 14 minutes; on duty; 1 minute; drives to the port;
      8 minutes`,
    makes: ['IOSiX Wi-Fi'],
  },
  {
    so: 'who leaves a yard while his phone sleeps has no yard move on the road',
    dale: `${IN_YARD}; the phone sleeps; 1 minute; drives to the port; 10 minutes; looks at the phone; 20 minutes`,
  },
  {
    so: 'nor if his app was killed in the yard',
    dale: `${IN_YARD}; the app dies; 5 minutes; drives to the port; 10 minutes; looks at the phone; 20 minutes`,
  },

  {
    so: 'who comes from the berth to the wheel drives, also without a network',
    dale: `${BESIDE}; has no network; takes the wheel; on duty; 2 minutes; drives to the port; 12 minutes`,
    renee: `${COMES}; drives to the mill; 8 minutes; sleeper; leaves the wheel; 30 minutes`,
  },
  {
    so: 'who takes the wheel drives, although his colleague has forgotten to lie down',
    dale: `${BESIDE}; takes the wheel; on duty; 2 minutes; drives to the port; 12 minutes`,
    renee: `${COMES}; drives to the mill; 8 minutes; leaves the wheel; 30 minutes`,
  },
  {
    so: 'who takes the wheel drives, although his app ended before he could answer who does',
    dale: `${BESIDE}; takes the wheel; on duty; the app dies; looks at the phone; 3 minutes; drives to the port; 12 minutes`,
    renee: `${COMES}; drives to the mill; 8 minutes; sleeper; leaves the wheel; 30 minutes`,
    makes: ['IOSiX', 'none'],
  },
  {
    so: 'who taps On Duty at a stop beside his colleague drives nothing when she goes on',
    dale: `${BESIDE}; rides along to the mill; has no network; 2 minutes; on duty; rides along to the port; 12 minutes`,
    renee: `${COMES}; drives to the mill; 5 minutes; drives to the port; 12 minutes`,
    makes: ['IOSiX', 'none'],
  },
  {
    so: 'nor if he leaves the question open who drives',
    dale: `${BESIDE}; rides along to the mill; 7 minutes; reads nothing for 60 minutes; on duty; rides along to the port; 12 minutes`,
    renee: `${COMES}; drives to the mill; 9 minutes; drives to the port; 12 minutes`,
  },
  {
    so: 'nor if his phone wakes on her road then',
    dale: `${BESIDE}; rides along to the mill; 7 minutes; reads nothing for 60 minutes; on duty; 2 minutes; the phone sleeps; 40 minutes;
      looks at the phone; 12 minutes`,
    renee: `${COMES}; drives to the mill; 46 minutes; drives to the port; 12 minutes`,
  },
  {
    so: 'nor without any network since he handed over the wheel',
    dale: `${COMES}; drives to the mill; has no network; sleeper; leaves the wheel; rides along to the port; 2 minutes; on duty; 5 minutes;
      rides along to the store; 12 minutes`,
    renee: `${TAKES_OVER}; drives to the port; 10 minutes; drives to the store; 12 minutes`,
    makes: EACH,
  },
  {
    so: 'who has answered No at one stop, and takes the wheel at the next one, is asked there, also without a network',
    dale: `${BESIDE}; rides along to the mill; 7 minutes; on duty; 1 minute; has no network; rides along to the port; reads nothing for 4 minutes;
      takes the wheel; 4 minutes; drives to the store; 12 minutes`,
    renee: `${COMES}; drives to the mill; 9 minutes; drives to the port; 2 minutes; sleeper; leaves the wheel; 30 minutes`,
    makes: ['none'],
  },
  {
    so: 'who drives out of the yard as his app ends has left it then, and not when he opens it again',
    dale: `${IN_YARD}; drives to the port, and the app dies after 0 minutes, for 4; 8 minutes`,
    makes: ['none', 'J1939', 'IOSiX'],
  },
  {
    so: 'who taps Driving at the end of a halt drives from then on, though he waits at the gate',
    dale: `${COMES}; drives to the mill; 3 minutes; taps driving; 5 minutes; drives to the port; 8 minutes`,
    makes: ['none', 'IOSiX'],
  },
  {
    so: 'who has handed over the wheel, and puts his phone away as the truck sets off, was at work from then on',
    dale: `${TAKES_OVER.replace('Dale', 'Renee')}; drives to the port; 7 minutes; leaves the wheel; in 3 minutes the phone sleeps; 25 minutes; looks at the phone; 5 minutes`,
    renee: `${COMES}; drives to the store; 7 minutes; off duty; leaves the wheel; 1 minute; takes the wheel; on duty; 2 minutes; drives to the quarry;
      9 minutes; off duty`,
    makes: ['IOSiX', 'J1939'],
  },
  {
    so: 'who has ridden home at work is asked about it when he is back in that truck, also if he has come from another one',
    dale: `${COMES}; drives to the mill; 8 minutes; drives to the yard; 3 minutes; gets into his car; drives to the port; 9 minutes; the phone sleeps;
      6:00 next day; gets into his car; drives to the yard; gets into Truck 207; looks at the phone; takes Truck 207 by the manifest; on duty; drives to the mill;
      drives to the yard; gets into Truck 118; takes Truck 118 by the manifest; 5 minutes; drives to the mill; 8 minutes`,
    makes: ['OBD-II'],
  },
  {
    so: 'who gets into his own car as soon as his truck stands has ridden in it from the beginning',
    dale: `${COMES}; drives to the mill; 8 minutes; drives to the yard; gets into his car; drives to the port; 9 minutes; drives to the store;
      20 minutes; signs out; 6:00 next day; gets into his car; drives to the yard; gets into Truck 118; signs in; 3 minutes; on duty; drives to the mill; 8 minutes`,
    makes: ['OBD-II'],
  },
  {
    so: 'who rides home at work, and whose app starts anew there, finds his truck with the odometer with which he has left it',
    dale: `${COMES}; drives to the mill; 8 minutes; drives to the yard; 3 minutes; gets into his car; drives to the port; 9 minutes; the app dies;
      looks at the phone; 3 minutes; 6:00 next day; gets into his car; drives to the yard; gets into Truck 118; drives to the mill; 8 minutes`,
    makes: ['OBD-II'],
  },
  {
    so: 'who rides home at work, and is back in that truck a week later, is asked about it there',
    dale: `${COMES}; drives to the mill; 8 minutes; drives to the yard; 9 minutes; gets into his car; drives to the port; off duty; 2 minutes; the phone sleeps;
      6:00 next day; gets into his car; drives to the yard; gets into Truck 207; looks at the phone; takes Truck 207 by the manifest; on duty; drives to the mill;
      drives to the yard; off duty; 2 minutes; the phone sleeps; 6:00 in 7 days; gets into Truck 118; looks at the phone; takes Truck 118 by the manifest;
      on duty; 5 minutes; drives to the mill; 8 minutes`,
  },
  {
    so: 'who wakes his phone, sets off, and still sleeps by his log, finds that drive in the list',
    dale: '6:00; signs in',
    renee: `6:27; gets into his car; drives to the yard; gets into Truck 124; signs in; 3 minutes; on duty; 20 minutes; drives to the border; 13 minutes;
      drives to the scales; 4 minutes; drives to the diner; 3 minutes; sleeper; 29 minutes; drives to the mill; 5 minutes; stops the engine; the phone sleeps;
      20 minutes; looks at the phone; drives to the border; 7 minutes`,
    makes: ['OBD-II'],
  },
  {
    so: 'who rides home at work is asked about it also if his phone wakes only when he has driven on in the morning',
    dale: `${COMES}; drives to the farm; 5 minutes; drives to the yard; 8 minutes; gets into his car; drives to home; off duty; 2 minutes; the phone sleeps;
      6:00 next day; gets into his car; drives to the yard; gets into Truck 118; drives to the mill; looks at the phone; on duty; 9 minutes`,
  },
  {
    so: 'who rides home at work is asked about it also if another driver has had his truck by morning',
    dale: `${COMES}; drives to the mill; 8 minutes; drives to the yard; 9 minutes; gets into his car; drives to the store; 9 minutes; off duty; 2 minutes;
      the phone sleeps; 6:00 next day; gets into his car; drives to the yard; gets into Truck 118; looks at the phone; on duty; 5 minutes`,
    renee: `18:00; drives to the yard; gets into Truck 118; signs in; on duty; 5 minutes; drives to the farm; 9 minutes; drives to the yard; 5 minutes;
      off duty; gets into his car; drives to home`,
  },
  {
    so: 'who sets off in the morning before he opens the app, and rests by his log, is asked whether he drove',
    dale: `${COMES}; drives to the port; 8 minutes; off duty; the phone sleeps; 6:00 next day; drives to the far mill; 3 minutes; looks at the phone; 5 minutes; on duty`,
    makes: ['OBD-II', 'J1939'],
  },
  {
    so: 'who has switched the engine off before he opens the app is asked that when it runs again',
    dale: `${COMES}; drives to the port; 8 minutes; off duty; the phone sleeps; 6:00 next day; drives to the mill; 3 minutes; stops the engine;
      looks at the phone; 10 minutes; on duty; 5 minutes; drives to the quarry; 8 minutes`,
    makes: ['OBD-II', 'J1939'],
  },
  {
    so: 'who wakes his phone minutes after he has set off as Sleeper is shown all of that drive',
    dale: `${COMES}; drives to the port; 8 minutes; sleeper; 20 minutes; the phone sleeps; 60 minutes;
      drives to the mill, and the phone sleeps after 0 minutes, for 4; 10 minutes; takes over his unidentified driving; 5 minutes`,
    makes: ['IOSiX', 'OBD-II', 'J1939'],
  },
  {
    so: 'whose phone slept at a dock isn’t asked what he did there when he has driven on before his device is heard again',
    dale: `${COMES}; drives to the mill; on duty; 1 minute; his device falls silent for 30 minutes; stops the engine; the phone sleeps; 18 minutes;
      looks at the phone; drives to the port; on duty; 5 minutes`,
    makes: ['IOSiX Wi-Fi'],
  },
  {
    so: 'nor if the app ends within seconds, as he sets off: then he is asked about that drive alone',
    dale: `${COMES}; drives to the port; on duty; 3 minutes; stops the engine; the phone sleeps; 35 minutes;
      looks at the phone; drives to the mill, in traffic, and the app dies after 0 minutes, for 5; on duty; 6 minutes`,
    makes: ['OBD-II', 'J1939'],
  },
  {
    so: 'who has signed his ride home as driving, before his truck was heard again, is asked all the same',
    dale: `${COMES}; drives to the mill; drives to the yard; 3 minutes; gets into his car; drives to home; 10 minutes; his phone sleeps until 6:30 next day;
      certifies yesterday; drives to the yard; gets into Truck 118; on duty; 3 minutes; drives to the mill; 8 minutes`,
  },
  {
    so: 'who drives privately to the yard, and rides home at work, is asked about that ride',
    dale: `${COMES}; drives to the mill; 8 minutes; drives privately to the yard; 5 minutes; on duty; 4 minutes;
      gets into his car; drives to home; off duty; 3 minutes; the phone sleeps; 6:00 next day; drives to the yard; gets into Truck 118; on duty; 5 minutes`,
    makes: ['IOSiX', 'OBD-II'],
  },
  {
    so: 'who sets off as his app ends, before it has heard his engine, has driven all the miles',
    makes: ['J1939'],
    dale: `6:00; drives to the yard; gets into Truck 118; signs in; on duty; 8 minutes;
      drives to the store, and the app dies after 0 minutes, for 6; 10 minutes`,
  },
  {
    so: 'who tries another phone of his for an hour, and goes on with the first one, has certified that day for good',
    dale: `6:00; drives to the yard; gets into Truck 118; signs in; sleeper; takes his other phone; on duty; 8 minutes;
      drives to the store; 3 minutes; signs in on his other phone; 60 minutes; signs in on his phone; 5 minutes; off duty; 5 minutes;
      6:00 next day; on duty; 3 minutes; certifies yesterday; 3 minutes; off duty; 3 minutes`,
  },
]

test.each(
  HISTORIES.flatMap(({ makes = ['IOSiX'], ...history }) => makes.map((make) => ({ make, ...history }))),
)('$so ($make)', async ({ make, dale, renee }) => {
  const lives = Object.entries({ Dale: dale, ...(renee && { Renee: renee }) })
  const told = lives.map(([name, steps]) => [name, steps.replaceAll(/\s+/g, ' ')])
  await holds({ make, lives: Object.fromEntries(told) })
})
