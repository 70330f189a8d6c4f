import type { CanadianCheckItem } from '../../records/route/inspection.ts'

/** Each line is a group of defects: first the minor ones, then the major ones. */
const SCHEDULE: [subSection: string, minor: string[], major: string[]][] = [
  [
    'Air Brake System',
    ['Audible air leak', 'Slow air pressure build-up rate'],
    [
      'Pushrod stroke of any brake exceeds the adjustment limit',
      'Air loss rate exceeds prescribed limit',
      'Inoperative towing vehicle (tractor) protection system',
      'Low air warning system fails or system is activated',
      'Inoperative service, parking or emergency brake',
    ],
  ],
  ['Cab', ['Occupant compartment door fails to open'], ['Any cab or sleeper door fails to close securely']],
  [
    'Cargo Securement',
    ['Insecure or improper load covering'],
    [
      'Insecure cargo',
      'Absence, failure, malfunction or deterioration of required cargo securement device or load covering',
    ],
  ],
  [
    'Coupling Devices',
    ['Coupler or mounting has loose or missing fastener'],
    [
      'Coupler is insecure or movement exceeds prescribed limit',
      'Coupling or locking mechanism is damaged or fails to lock',
      'Defective, incorrect or missing safety chain/cable',
    ],
  ],
  ['Dangerous Goods', [], ['Dangerous goods requirements not met']],
  [
    'Driver Controls',
    [
      'Accelerator pedal, clutch, gauges, audible and visual indicators or instruments fail to function properly',
    ],
    [],
  ],
  [
    'Driver Seat',
    ['Seat is damaged or fails to remain in set position'],
    ['Seatbelt or tether belt is insecure, missing or malfunctions'],
  ],
  [
    'Electric Brake System',
    ['Loose or insecure wiring or electrical connection.'],
    ['Inoperative breakaway device', 'Inoperative brake'],
  ],
  ['Emergency Equipment & Safety Devices', ['Emergency equipment is missing, damaged or defective'], []],
  ['Exhaust System', ['Exhaust leak'], ['Leak that causes exhaust gas to enter the occupant compartment']],
  [
    'Frame and Cargo Body',
    ['Damaged frame or cargo body'],
    ['Visibly shifted, cracked, collapsing or sagging frame member(s)'],
  ],
  ['Fuel System', ['Missing fuel tank cap'], ['Insecure fuel tank', 'Dripping fuel leak']],
  [
    'General',
    [],
    ['Serious damage or deterioration that is noticeable and may affect the vehicles safe operation'],
  ],
  [
    'Glass & Mirrors',
    [
      'Required mirror or window glass fails to provide required view, cracked, broken, damaged, missing or maladjusted',
      'Required mirror or glass has broken or damaged attachments onto vehicle body',
    ],
    [],
  ],
  [
    'Heater/Defroster',
    ['Control or system failure'],
    ['Defroster fails to provide unobstructed view through the windshield'],
  ],
  ['Horn', ['Vehicle has no operative horn'], []],
  [
    'Hydraulic Brake System',
    ['Brake fluid level is below indicated minimum level'],
    [
      'Parking brake is inoperative',
      'Brake boost or power assist is inoperative',
      'Brake fluid leak',
      'Brake pedal fade or insufficient brake pedal reserve',
      'Activated (other than ABS) warning device',
      'Brake fluid reservoir is less than ¼ full.',
    ],
  ],
  [
    'Lamps and Reflectors',
    ['Required lamp does not function as intended', 'Required reflector is missing or partially missing'],
    [
      'When lamps are required: Failure of both low-beam headlamps',
      'When lamps are required: Failure of both rearmost tail lamps',
      'At all times: Failure of a rearmost turn-indicator lamp',
      'At all times: Failure of both rearmost brake lamps',
    ],
  ],
  [
    'Steering',
    ['Steering wheel lash (free-play) is greater than normal'],
    [
      'Steering wheel is insecure, or does not respond normally',
      'Steering wheel lash (free-play) exceeds required limit',
    ],
  ],
  [
    'Suspension System',
    [
      'Air leak in air suspension system',
      'Broken spring leaf',
      'Suspension fastener is loose, missing or broken',
    ],
    [
      'Damaged or deflated air bag',
      'Cracked or broken main spring leaf or more than one broken spring leaf',
      'Part of spring leaf or suspension missing, shifted out of place or in contact with another vehicle component',
      'Loose U-bolt',
    ],
  ],
  [
    'Tires',
    [
      'Damaged tread or sidewall of tire',
      'Tire leaking (if leak can be felt or heard, tire is to be treated as flat)',
    ],
    [
      'Flat tire',
      'Tire tread depth is less than wear limit',
      'Tire is in contact with another tire or any vehicle component other than mud-flap',
      'Tire is marked - Not for highway use',
      'Tire has exposed cords in the tread or outer side wall area',
    ],
  ],
  [
    'Wheels, Hubs and Fasteners',
    ['Hub oil below minimum level. (When fitted with sight glass.)', 'Leaking wheel seal'],
    [
      'Wheel has loose, missing or ineffective fastener',
      'Damaged, cracked or broken wheel, rim or attaching part',
      'Evidence of imminent wheel, hub or bearing failure',
    ],
  ],
  [
    'Windshield Wiper/Washer',
    [
      'Control or system malfunction',
      'Wiper blade damaged, missing or fails to adequately clear driver’s field of vision',
    ],
    ['Wiper or washer fails to adequately clear drivers field of vision in area swept by drivers side wiper'],
  ],
]

const MINOR = 0
const MAJOR = 1

// A stored inspection names its defects by their place in this list: nothing may move in it.
const ITEMS = SCHEDULE.flatMap(([subSection, minor, major]) => [
  ...minor.map((name) => ({ subSection, name, defectLevel: MINOR }) as const),
  ...major.map((name) => ({ subSection, name, defectLevel: MAJOR }) as const),
]).map((item, place) => ({ ID: place + 1, ...item }))

/** A new check list, in which only the defects in `found` are marked. */
export const canadianCheckList = (found: number[] = []): CanadianCheckItem[] =>
  ITEMS.map((item) => ({
    ...item,
    ok: !found.includes(item.ID),
    sectionHeader: 'Tractor/Trailer',
    assetType: 3,
    country: 2,
  }))
