// Short histories of a driver, Dale, among trucks that aren't his. Whoever drives those, Dale's log and truck must have what is theirs. In
// the histories and their comments, "he" is Dale.
import { test } from 'vitest'
import type { Fortnight } from './fortnight.ts'
import { holds } from './hold.ts'

const COMES = 'drives to the yard; gets into Truck 118; signs in; on duty; 3 minutes'
const STANDS = 'drives to the yard; gets out; signs in; on duty; 3 minutes'
const EVENING = `22:30; ${COMES}`
const GOES = 'drives to the mill'
const RETURNS = `${GOES}; drives to the yard; 1 minute`
const takes = (truck: string) => `takes ${truck} by the manifest; gets into ${truck}; 1 minute`
const MIDNIGHT = '0:05 next day'
const APP_DIES = 'in 3 minutes the app dies; in 4 minutes looks at the phone'

type World = Partial<Omit<Fortnight, 'lives'>>
const UNLISTED: World = { habits: ['lists no devices', 'lists no VINs'] }

const HISTORIES: [Dale: string, World?][] = [
  [`${COMES}; ${GOES}; 5 minutes; his log tells 1 engine start`],
  [`${COMES}; off duty; 60 minutes; the device of Truck 118 runs 325`, { habits: ['rolls out 325'] }],
  // The device tells nothing of its engine while it gets the program.
  [
    `drives to the yard; gets into Truck 118; signs in; on duty; the device of Truck 118 runs 312; ${GOES}; the device of Truck 118 runs 325`,
    { habits: ['rolls out 325', 'lets updates take hours'] },
  ],

  // Another company's truck is near, and his own isn't.
  [
    `${EVENING}; ${RETURNS}; a stranger parks beside him; the device of Truck 118 is exchanged; 10 minutes; ${RETURNS}; ${takes('Truck 124')}; ${GOES}; ${MIDNIGHT}`,
    UNLISTED,
  ],
  ...[{}, { habits: ['lists no devices'] } as World].map((world): [string, World] => [
    `${EVENING}; walks away; a stranger parks beside him; 5 minutes; gets into Truck 118; ${GOES}; ${MIDNIGHT}`,
    world,
  ]),
  [
    `${COMES}; off duty; walks away; a stranger parks beside him for 60 minutes; 60 minutes`,
    { habits: ['lists no devices', 'rolls out 325'] },
  ],

  // Somebody else moves his truck.
  [
    `${COMES}; gets out; 3 minutes; somebody drives off in Truck 118; 3 minutes; may use his phone; 20 minutes`,
    { habits: ['holds phones to their trucks'] },
  ],
  [
    `${COMES}; gets out; 3 minutes; somebody drives off in Truck 118; the app dies; 4 minutes; looks at the phone; 20 minutes`,
  ],
  [
    `${COMES}; gets out; 3 minutes; his phone finds no satellites; a stranger parks beside him; 20 minutes`,
    { habits: ['lists no devices'] },
  ],

  // Another driver brings it, and leaves it to him.
  [
    `the office has given him no truck; ${STANDS}; somebody drives off in Truck 124; 30 minutes; ${takes('Truck 124')}; ${GOES}; 5 minutes; his log tells 1 engine start`,
  ],

  [`${EVENING}; drives to the port; off duty; ${MIDNIGHT}`],
  // He comes back to a truck that his phone doesn't hear until midnight.
  [
    `${EVENING}; ${RETURNS}; walks away; takes Truck 207 by the manifest; takes Truck 118 by the office; off duty; ${MIDNIGHT}; somebody drives off in Truck 118; 30 minutes; gets into Truck 118; on duty; ${GOES}; 5 minutes`,
  ],
  [`${EVENING}; his device misreads the odometer; ${GOES}; ${MIDNIGHT}`],
  [
    `${EVENING}; ${APP_DIES}; ${GOES}; his device misreads the odometer; ${APP_DIES}; ${RETURNS}; ${MIDNIGHT}`,
  ],
  [`${EVENING}; his device misreads the odometer; the app dies; looks at the phone; ${GOES}; ${MIDNIGHT}`],
  // No list tells that the device was moved.
  [
    `${COMES}; ${RETURNS}; the device of Truck 118 is moved to Truck 124; 10 minutes; somebody drives off in Truck 124; 20 minutes; ${GOES}`,
  ],
  [
    `${COMES}; ${RETURNS}; the device of Truck 118 is moved to Truck 124; ${takes('Truck 124')}; ${RETURNS}; ${takes('Truck 118')}; ${GOES}`,
  ],
  [
    `Truck 207 has no device; ${EVENING}; ${RETURNS}; ${takes('Truck 207')}; ${RETURNS}; the device of Truck 118 is moved to Truck 124; ${takes('Truck 118')}; ${GOES}; ${MIDNIGHT}`,
  ],
  // The phone has counted the first drive from 0.
  [
    `Truck 207 has no device; ${STANDS}; ${takes('Truck 207')}; ${RETURNS}; the device of Truck 118 is moved to Truck 207; 5 minutes; ${GOES}; 5 minutes`,
  ],
  // The device brings along what it recorded in the truck before.
  [
    `Truck 207 has no device; ${COMES}; walks away; somebody drives off in Truck 118; 25 minutes; the device of Truck 118 is moved to Truck 207; ${takes('Truck 207')}; ${GOES}; 10 minutes`,
  ],
  // He forgets to go back on duty. No list tells whose engine he drives with.
  [`${COMES}; ${RETURNS}; off duty; ${takes('Truck 207')}; 4 minutes; ${GOES}; 4 minutes`, UNLISTED],
  // No list tells of the swap. Only the odometers show it.
  [
    `${EVENING}; ${RETURNS}; gets out; Truck 118 and Truck 124 swap their devices; 10 minutes; gets into Truck 118; ${RETURNS}; ${takes('Truck 124')}; ${RETURNS}; ${takes('Truck 118')}; ${GOES}; ${MIDNIGHT}`,
    { habits: ['lists no VINs'] },
  ],
  // Others have driven his truck far over night: only its VIN shows it, which his phone has heard.
  [
    `${COMES}; ${RETURNS}; off duty; signs out; gets out; Truck 118 and Truck 124 swap their devices; 6:00 next day; others drive Truck 118 507 miles; ${COMES}; ${GOES}; 3 minutes`,
    { habits: ['lists no VINs'] },
  ],
  // The phone may talk only to the device that the list gives his truck. That one sits in another truck now.
  [
    `Truck 118 and Truck 124 swap their devices; ${COMES}; ${RETURNS}; ${takes('Truck 124')}; ${RETURNS}; ${takes('Truck 118')}; ${RETURNS}`,
    { habits: ['holds phones to their trucks'] },
  ],
  // He has named another truck than either of the two. The list gives his truck's device to Truck 124, but its engine has the VIN of Truck 118.
  [
    `Truck 118 and Truck 124 swap their devices; drives to the yard; gets into Truck 124; signs in; on duty; ${takes('Truck 207')}; gets into Truck 118; 4 minutes; ${GOES}; 10 minutes`,
    { habits: ['holds phones to their trucks'] },
  ],
  // What he drives then is nobody's yet, and the officer's file begins with the truck in which he sits.
  [
    `${COMES}; ${GOES}; 9 minutes; drives to the yard; off duty; 3 minutes; ${takes('Truck 207')}; ${GOES}; 9 minutes`,
    { make: 'PT30' },
  ],
  // He takes his truck again before the carrier knows that he has left it.
  [
    `${COMES}; ${RETURNS}; has no network; ${takes('Truck 207')}; ${RETURNS}; has a network; ${takes('Truck 118')}; ${GOES}`,
  ],
  // A new device that the phone may not talk to yet keeps what it has recorded.
  [
    `${COMES}; ${GOES}; the device of Truck 118 is exchanged; drives to the yard; the device of Truck 118 is listed under Truck 118; 40 minutes`,
    { habits: ['holds phones to their trucks'] },
  ],
  [
    `${COMES}; has a tablet that is paired to Truck 118; ${GOES}; the device of Truck 118 is exchanged; drives to the yard; has a tablet that is paired to Truck 118; 40 minutes`,
  ],
  // The adapter is asked every ten seconds, and he names his next truck right after the halt.
  [`${COMES}; ${GOES}; drives to the yard; ${takes('Truck 207')}; 10 minutes; ${GOES}`, { make: 'OBD-II' }],
  // He drives off in the minute in which he takes it.
  [`${COMES}; ${RETURNS}; takes Truck 124 by the manifest; gets into Truck 124; ${GOES}`],
  // He stands at a light when the app finds out that he drives another truck.
  [
    `${COMES}; ${takes('Truck 124')}; ${RETURNS}; 9 minutes; gets into Truck 118; the phone saves power; drives to the port, in traffic; looks at the phone; 12 minutes`,
    { habits: ['holds phones to their trucks'] },
  ],
  // He has left Truck 118 already when he writes its post-trip.
  [
    `${COMES}; ${RETURNS}; ${takes('Truck 207')}; writes the post-trip of Truck 118; ${GOES}`,
    { habits: ['holds phones to their trucks'] },
  ],

  // The carrier's list and the engine disagree.
  ...[
    'the device of Truck 118 is listed under Truck 124',
    'the device of Truck 118 is listed under Truck 124, too',
    'Truck 118 has the engine computer of Truck 124',
  ].map((what): [string] => [
    `${what}; ${EVENING}; ${GOES}; 7 minutes; takes Truck 118 by the manifest; drives to the yard; ${MIDNIGHT}`,
  ]),
  [
    `the device of Truck 118 is listed under Truck 124, too; ${COMES}; takes Truck 124 by the manifest; ${GOES}; 7 minutes; takes Truck 118 by the manifest; drives to the yard`,
    { habits: ['lists no VINs'] },
  ],
  [
    `${COMES}; ${GOES}; the device of Truck 118 is listed under Truck 124; 7 minutes; takes Truck 118 by the manifest; drives to the yard; 7 minutes; takes Truck 118 by the manifest; ${GOES}`,
  ],
  // List and engine both name the other truck.
  [
    `the device of Truck 118 is listed under Truck 124; Truck 118 has the engine computer of Truck 124; ${COMES}; ${GOES}; 7 minutes; takes Truck 118 by the manifest; the app dies; looks at the phone; drives to the yard`,
  ],

  // He has no truck yet.
  [
    `the office has given him no truck; ${STANDS}; a stranger parks beside him; somebody drives off in Truck 118; 1 minute; somebody drives off in Truck 124; 30 minutes; ${takes('Truck 207')}; ${GOES}`,
  ],
  [`the office has given him no truck; 22:30; ${STANDS}; ${takes('Truck 207')}; ${GOES}; ${MIDNIGHT}`],
  // He has driven before he names a truck. The one that he names may be his next one.
  ...[
    `${takes('Truck 207')}; ${GOES}`,
    'takes Truck 118 by the manifest',
    `takes Truck 118 by the manifest; ${GOES}; 10 minutes; the carrier has 18 minutes of Truck 118`,
  ].map((then): [string, World] => [
    `Truck 207 has no device; the office has given him no truck; ${EVENING}; ${RETURNS}; on duty; 4 minutes; ${then}; ${MIDNIGHT}`,
    UNLISTED,
  ]),
  [
    `${COMES}; the device of Truck 118 dies; gets into Truck 124; 5 minutes; ${GOES}`,
    { habits: ['asks before a change of trucks'] },
  ],

  // He is never fast for half a minute.
  [`${EVENING}; drives to the mill, from light to light; ${MIDNIGHT}`, UNLISTED],

  [`${COMES}; ${GOES}; 2 minutes; signs out; signs in; 2 minutes`],
  // His phone was off for a while on the road.
  [
    `Truck 207 has no device; ${COMES}; ${takes('Truck 207')}; in 2 minutes the app dies; in 6 minutes looks at the phone; drives to the mill, from light to light; 5 minutes`,
  ],
  [
    `${EVENING}; has a tablet that is paired to Truck 118; walks away; 5 minutes; gets into Truck 118; ${GOES}; ${MIDNIGHT}`,
  ],
  // His app dies as he arrives, and no device tells the way afterwards.
  [
    `Truck 207 has no device; ${COMES}; ${takes('Truck 207')}; ${GOES}; the app dies; looks at the phone; 5 minutes`,
  ],
  [
    `${COMES}; ${takes('Truck 124')}; ${APP_DIES}; ${GOES}; the app dies; looks at the phone; 5 minutes`,
    { make: 'OBD-II' },
  ],
  // The carrier knows of his new truck, and can't tell the app that is started again.
  [
    `${COMES}; the app dies; looks at the phone; ${takes('Truck 207')}; has no network; the app dies; looks at the phone; ${GOES}; has a network; 5 minutes`,
  ],
  // Without satellites, the device's records have no date.
  [
    `the device of Truck 118 sees no satellites; ${COMES}; gets out; somebody drives off in Truck 118; the app dies; 40 minutes; looks at the phone; 40 minutes`,
  ],
  [
    `the device of Truck 118 sees no satellites; ${COMES}; in 1 minute the app dies; in 9 minutes looks at the phone; drives to the port; 5 minutes`,
    { make: 'PT30' },
  ],
  [`${COMES}; ${takes('Truck 124')}; ${GOES}; 5 minutes`, { make: 'OBD-II' }],
  [
    `${EVENING}; ${GOES}; his device misreads the odometer; drives to the yard; ${MIDNIGHT}`,
    { make: 'J1939' },
  ],
  [
    `Truck 118 and Truck 124 swap their devices; ${COMES}; ${RETURNS}; 5 minutes; gets into Truck 124; 3 minutes; ${GOES}; 3 minutes`,
    { make: 'J1939' },
  ],
  // His phone has slept on the way to work, and knows where it is only from the minute in which he goes on duty.
  [
    `${COMES}; ${RETURNS}; 11 minutes; gets out; gets into his car; drives to home; off duty; 3 minutes; the phone sleeps; 5:34 next day; gets into his car; drives to the yard; gets into Truck 118; looks at the phone; 3 minutes; gets out; 2 minutes; gets into Truck 124; 4 minutes; on duty; 10 minutes`,
    { make: 'J1939' },
  ],
  // He forgets to end his rest, and takes over both drives: each has its own miles.
  ...(['J1939', 'OBD-II'] as const).map((make): [string, World] => [
    `${COMES}; ${GOES}; 2 minutes; sleeper; 9 minutes; drives to the yard; 7 minutes; drives to the port; 9 minutes; off duty; 2 minutes; takes over his unidentified driving; 3 minutes`,
    { make },
  ]),
  // He takes over a drive in whose last minute he has gone on duty.
  [
    `6:00; ${COMES}; drives to the port; drives to the diner; 2 minutes; sleeper; 39 minutes; drives to the mill, in traffic, rolling in on duty; 9 minutes; drives to the yard; 9 minutes; takes over his unidentified driving; 3 minutes`,
    { make: 'J1939' },
  ],
  // The next day he takes over the drive with which this one began.
  [
    'drives to the yard; gets into Truck 118; signs in; off duty; 3 minutes; drives to the quarry; on duty; 11 minutes; drives to the yard; off duty; 5 minutes; 7:09 next day; takes over his unidentified driving; 3 minutes',
  ],
  // He has named no other truck, and rests by his log: its device rides along all the same.
  [
    `${COMES}; off duty; 5 minutes; gets into Truck 207; 3 minutes; drives to the port; 5 minutes; on duty; 5 minutes`,
  ],
  // His next phone hears his engine behind a drive of which the carrier knows nothing yet.
  [
    `${COMES}; ${GOES}; has no network; on duty; 3 minutes; drives to the port; drives to the yard; off duty; signs in on his other phone; 5 minutes`,
    { make: 'J1939' },
  ],
  // While his phone sleeps, he takes another truck, whose engine tells 11,000 miles more: nobody has driven those.
  [
    `${COMES}; 3 minutes; the phone sleeps; gets out; gets into Truck 207; 12 minutes; looks at the phone; 5 minutes`,
    { make: 'J1939' },
  ],

  // What he enters without a network isn't lost, whatever ends his app.
  ...[
    'the app dies; looks at the phone; has a network',
    'has a network; signs in anew, as his key is rejected',
    'has a network; signs in anew, as his key is rejected, behind Renee',
  ].flatMap((end) =>
    (['IOSiX', 'J1939'] as const).map((make): [string, World] => [
      `${COMES}; has no network; ${takes('Truck 207')}; hauls BOL 99 on Trailer 4807; ${end}; 3 minutes; ${GOES}`,
      { make },
    ]),
  ),
  // Nor is the way that his phone has counted since his log's last row, nor the truck that only his log names.
  ...['drives to the mill; 9 minutes; drives to the yard', 'drives to the border; drives to the mill'].map(
    (drives): [string, World] => [
      `${COMES}; ${drives}; 4 minutes; signs in anew, as his key is rejected; off duty; 5 minutes`,
      { make: 'none' },
    ],
  ),
  // On duty in a yard of his route, he may have come in another car. What he has driven as Sleeper counts once he drives on.
  [
    `is sent to the yard; ${COMES}; drives to the diner; 2 minutes; sleeper; 5 minutes; drives to the mill; 8 minutes; drives to the yard; off duty; 3 minutes; on duty; 10 minutes`,
    { make: 'none' },
  ],
  // The engine speaks before the job list has come.
  [
    `${COMES}; hauls BOL 99 on Trailer 4807; ${GOES}; the job list comes slowly; signs out; signs in; 10 minutes`,
  ],
]

test.each(HISTORIES)('%s', async (Dale, { make = 'IOSiX', habits = [] } = {}) => {
  await holds({ make, habits, lives: { Dale } })
})

test.each(['IOSiX', 'OBD-II'] as const)(
  'who rides to his truck with a colleague has driven only his own (%s)',
  async (make) => {
    const lives = {
      Dale: `${COMES}; ${RETURNS}; 6 minutes; rides beside Renee; rides along to the port; rides along to the yard; gets into Truck 118; 5 minutes; ${GOES}; 5 minutes`,
      Renee: `drives to the yard; gets into Truck 124; signs in; takes Truck 124 by the manifest; on duty; 40 minutes; drives to the port; 3 minutes; drives to the yard; 9 minutes`,
    }
    await holds({ make, lives })
  },
)
