/*
 * Builds the check list of a US inspection: the items of the power unit first, then those of the
 * trailer. Both tables run through `itemsOf`, which turns each line into an item and marks the
 * ones that don't apply as hidden instead of dropping them. So the list has the same length and
 * order for every vehicle. What is hidden depends on the build and the rule choices at the moment
 * of the call, so a list made earlier doesn't follow a later change.
 */
import { getVehicleType, isCanadian, isPassengerCarrying } from '../../config/facts/ruleChoices.ts'
import { build } from '../../core/build.ts'
import type { UsCheckItem } from '../../records/route/inspection.ts'

export const POWER_UNIT = 1
export const TRAILER_ALONE = 2

/** The vehicles that lack the item. */
type Lacking = 'limo' | 'truck'
/**
 * Whatever follows the third place is gathered as `lacking`. A line may name both: item 58 is
 * hidden if either `truck` or `limo` applies.
 */
type Line = [ID: number, name: string, dbfield: string, ...lacking: Lacking[]]

// The server knows the codes just as they stand here, be they misspelt or with a blank at the end.
const OF_POWER_UNIT: Line[] = [
  [0, 'Air Compressor', 'df_AirComp ', 'limo'],
  [1, 'Air Lines', 'df_AirLines ', 'limo'],
  [2, 'Battery', 'df_Battery '],
  [3, 'Body', 'df_Body '],
  [4, 'Brake Accessories', 'df_BrakeAcc ', 'limo'],
  [5, 'Brakes, Parking', 'df_BrakesParking '],
  [6, 'Brakes, Service, Trailer Brake Connections', 'df_BrakesService ', 'limo'],
  [7, 'Clutch', 'df_Clutch '],
  [8, 'Coupling Devices', 'df_Coupling ', 'limo'],
  [9, 'Defroster/Heater', 'df_Defrost '],
  [10, 'Drive Line', 'df_DriveLine '],
  [57, 'Driver Seat and Belt', 'dfb_DriveSeat', 'truck'],
  [58, 'Emergency Door and Buzzer', 'dfb_EmergencyDoor', 'truck', 'limo'],
  [11, 'Engine', 'df_Engine '],
  [59, 'Entrance Steps', 'dfb_EntranceSteps', 'truck'],
  [12, 'Exhaust', 'df_Exhaust '],
  [13, 'Fifth Wheel', 'df_FifthWheel ', 'limo'],
  [14, 'Frame and Assembly', 'df_Frame '],
  [15, 'Front Axle', 'df_FrontAxie '],
  [16, 'Fuel Tanks', 'df_FuelTanks '],
  [17, 'Generator', 'df_Generator '],
  [18, 'Horn', 'df_Horn '],
  [19, 'Head Lights, Lighting Device and Reflectors', 'df_LightsHead '],
  [20, 'Dashboard Lights', 'df_LightsDash '],
  [21, 'Turn Indicators', 'df_LightsTurn '],
  [22, 'Mirrors, Rear Vision', 'df_Mirrors '],
  [23, 'Muffler', 'df_Muffler '],
  [24, 'Oil Pressure', 'df_OilPressure '],
  [25, 'Radiator', 'df_Radiator '],
  [26, 'Rear End', 'df_RearEnd '],
  [27, 'Reflectors', 'df_Reflectors '],
  [28, 'Safety, Emergency Equipment', 'df_SafetyEquipment '],
  [60, 'Service Door', 'dfb_ServiceDoor', 'truck', 'limo'],
  [61, 'Stop Arm (School Bus)', 'dfb_StopArm', 'truck', 'limo'],
  [29, 'Suspension System', 'df_Suspension '],
  [30, 'Starter', 'df_Starter '],
  [31, 'Steering Mechanism', 'df_Steering '],
  [32, 'Tachograph', 'df_Tachograph ', 'limo'],
  [33, 'Tires', 'df_Tires '],
  [34, 'Tire Chains', 'df_TireChains '],
  [35, 'Transmission', 'df_Transmission '],
  [36, 'Wheels and Rims', 'df_WheelsRims '],
  [37, 'Windows', 'df_Windows '],
  [62, 'Wheelchair Lift', 'dfb_WheelchairLift', 'truck'],
  [38, 'Windshield Wipers', 'df_Wipers '],
  [39, 'Other', 'df_Other '],
]

/**
 * The IDs 40 to 56 fill the gap that the other table leaves between 39 and 57, so no ID occurs
 * twice. Names do: 'Tires' is item 33 there and item 54 here, told apart by ID and `dbfield`.
 */
const OF_TRAILER: Line[] = [
  [40, 'Brake Connections', 'dft_BrakeCon '],
  [41, 'Brakes', 'dft_Brakes '],
  [42, 'Air Line Connections, Hoses, Couplers', 'dft_couplingDev '],
  [43, 'King Pin Upper Coupling Device', 'dft_CouplingPin '],
  [44, 'Doors', 'dft_Doors '],
  [45, 'Hitch', 'dft_Hitch '],
  [46, 'Landing Gear', 'dft_Landing '],
  [47, 'Lighting devices (lamps, markers, and conspicuity marking material)', 'dft_Lights '],
  [48, 'Locking Pins, Clevises, Clamps or Hooks', 'dft_LockingPins '],
  [49, 'Rails or Support Frames', 'dft_RailsFrames '],
  [50, 'Roof', 'dft_Roof '],
  [51, 'Sliders or Sliding Frame Lock', 'dft_SlidingFrame '],
  [52, 'Suspension System', 'dft_Suspension '],
  [53, 'Tarpaulin, Tie Down Bolsters', 'dft_Tarpaulin '],
  [54, 'Tires', 'dft_Tires '],
  [55, 'Wheels, Rims, Tires, Lugs', 'dft_Wheels '],
  [56, 'Other', 'dft_Other'],
]

/**
 * Compared with the ID of a line and not with its place, so the rule holds even if the table is
 * put in another order.
 */
const AIR_COMPRESSOR = 0

/**
 * Each call makes new objects, so marking an item in one list leaves other lists as they are.
 */
export const usCheckList = (): UsCheckItem[] => [
  ...itemsOf(OF_POWER_UNIT, POWER_UNIT, getVehicleType()),
  ...itemsOf(OF_TRAILER, TRAILER_ALONE, 'Trailer/Chassis'),
]

/**
 * The header goes to the first line of the table only: 'Brake Connections' gets 'Trailer/Chassis',
 * and the trailer items after it get an empty text.
 */
function itemsOf(lines: Line[], assetType: 1 | 2, header: string): UsCheckItem[] {
  // Without passengers and with `build.limo` at 0, this is limo false and truck true: item 57 is
  // hidden and item 1 is shown.
  const isLacking = { limo: build.limo !== 0, truck: !isPassengerCarrying() }
  return lines.map(([ID, name, dbfield, ...lacking], place) => ({
    ID,
    name,
    dbfield,
    assetType,
    ok: true,
    country: 1,
    sectionHeader: place === 0 ? header : '',
    hideItem: lacking.some((vehicle) => isLacking[vehicle]) || (ID === AIR_COMPRESSOR && isCanadian()),
  }))
}
