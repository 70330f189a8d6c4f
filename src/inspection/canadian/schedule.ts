import type { CanadianCheckItem } from '../../records/route/inspection.ts'

const minor = (name: string) => ({ name, defectLevel: 0 }) as const
const major = (name: string) => ({ name, defectLevel: 1 }) as const

const SCHEDULE = {
  'Air Brake System': [
    minor('Audible air leak'),
    minor('Slow air pressure build-up rate'),
    major('Pushrod stroke of any brake exceeds the adjustment limit'),
    major('Air loss rate exceeds prescribed limit'),
    major('Inoperative towing vehicle (tractor) protection system'),
    major('Low air warning system fails or system is activated'),
    major('Inoperative service, parking or emergency brake'),
  ],
  Cab: [
    minor('Occupant compartment door fails to open'),
    major('Any cab or sleeper door fails to close securely'),
  ],
  'Cargo Securement': [
    minor('Insecure or improper load covering'),
    major('Insecure cargo'),
    major(
      'Absence, failure, malfunction or deterioration of required cargo securement device or load covering',
    ),
  ],
  'Coupling Devices': [
    minor('Coupler or mounting has loose or missing fastener'),
    major('Coupler is insecure or movement exceeds prescribed limit'),
    major('Coupling or locking mechanism is damaged or fails to lock'),
    major('Defective, incorrect or missing safety chain/cable'),
  ],
  'Dangerous Goods': [major('Dangerous goods requirements not met')],
  'Driver Controls': [
    minor(
      'Accelerator pedal, clutch, gauges, audible and visual indicators or instruments fail to function properly',
    ),
  ],
  'Driver Seat': [
    minor('Seat is damaged or fails to remain in set position'),
    major('Seatbelt or tether belt is insecure, missing or malfunctions'),
  ],
  'Electric Brake System': [
    minor('Loose or insecure wiring or electrical connection.'),
    major('Inoperative breakaway device'),
    major('Inoperative brake'),
  ],
  'Emergency Equipment & Safety Devices': [minor('Emergency equipment is missing, damaged or defective')],
  'Exhaust System': [
    minor('Exhaust leak'),
    major('Leak that causes exhaust gas to enter the occupant compartment'),
  ],
  'Frame and Cargo Body': [
    minor('Damaged frame or cargo body'),
    major('Visibly shifted, cracked, collapsing or sagging frame member(s)'),
  ],
  'Fuel System': [minor('Missing fuel tank cap'), major('Insecure fuel tank'), major('Dripping fuel leak')],
  General: [
    major('Serious damage or deterioration that is noticeable and may affect the vehicles safe operation'),
  ],
  'Glass & Mirrors': [
    minor(
      'Required mirror or window glass fails to provide required view, cracked, broken, damaged, missing or maladjusted',
    ),
    minor('Required mirror or glass has broken or damaged attachments onto vehicle body'),
  ],
  'Heater/Defroster': [
    minor('Control or system failure'),
    major('Defroster fails to provide unobstructed view through the windshield'),
  ],
  Horn: [minor('Vehicle has no operative horn')],
  'Hydraulic Brake System': [
    minor('Brake fluid level is below indicated minimum level'),
    major('Parking brake is inoperative'),
    major('Brake boost or power assist is inoperative'),
    major('Brake fluid leak'),
    major('Brake pedal fade or insufficient brake pedal reserve'),
    major('Activated (other than ABS) warning device'),
    major('Brake fluid reservoir is less than ¼ full.'),
  ],
  'Lamps and Reflectors': [
    minor('Required lamp does not function as intended'),
    minor('Required reflector is missing or partially missing'),
    major('When lamps are required: Failure of both low-beam headlamps'),
    major('When lamps are required: Failure of both rearmost tail lamps'),
    major('At all times: Failure of a rearmost turn-indicator lamp'),
    major('At all times: Failure of both rearmost brake lamps'),
  ],
  Steering: [
    minor('Steering wheel lash (free-play) is greater than normal'),
    major('Steering wheel is insecure, or does not respond normally'),
    major('Steering wheel lash (free-play) exceeds required limit'),
  ],
  'Suspension System': [
    minor('Air leak in air suspension system'),
    minor('Broken spring leaf'),
    minor('Suspension fastener is loose, missing or broken'),
    major('Damaged or deflated air bag'),
    major('Cracked or broken main spring leaf or more than one broken spring leaf'),
    major(
      'Part of spring leaf or suspension missing, shifted out of place or in contact with another vehicle component',
    ),
    major('Loose U-bolt'),
  ],
  Tires: [
    minor('Damaged tread or sidewall of tire'),
    minor('Tire leaking (if leak can be felt or heard, tire is to be treated as flat)'),
    major('Flat tire'),
    major('Tire tread depth is less than wear limit'),
    major('Tire is in contact with another tire or any vehicle component other than mud-flap'),
    major('Tire is marked - Not for highway use'),
    major('Tire has exposed cords in the tread or outer side wall area'),
  ],
  'Wheels, Hubs and Fasteners': [
    minor('Hub oil below minimum level. (When fitted with sight glass.)'),
    minor('Leaking wheel seal'),
    major('Wheel has loose, missing or ineffective fastener'),
    major('Damaged, cracked or broken wheel, rim or attaching part'),
    major('Evidence of imminent wheel, hub or bearing failure'),
  ],
  'Windshield Wiper/Washer': [
    minor('Control or system malfunction'),
    minor('Wiper blade damaged, missing or fails to adequately clear driver’s field of vision'),
    major(
      'Wiper or washer fails to adequately clear drivers field of vision in area swept by drivers side wiper',
    ),
  ],
}

// A stored inspection names its defects by their place in this list: nothing may move in it.
const ITEMS = Object.entries(SCHEDULE)
  .flatMap(([subSection, defects]) => defects.map((defect) => ({ subSection, ...defect })))
  .map((item, place) => ({ ID: place + 1, ...item }))

/** A new check list, in which only the defects in `found` are marked. */
export const canadianCheckList = (found: number[] = []): CanadianCheckItem[] =>
  ITEMS.map((item) => ({
    ...item,
    ok: !found.includes(item.ID),
    sectionHeader: 'Tractor/Trailer',
    assetType: 3,
    country: 2,
  }))
