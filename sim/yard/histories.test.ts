// Short histories of a driver, Dale, among trucks that aren't his. Whoever drives those, Dale's log and truck must have what is theirs. In
// the histories and their comments, "he" is Dale.
import { expect, onTestFinished, test, vi } from 'vitest'
import { faultsOf } from './judge.ts'
import { tell } from './steps.ts'

const oneLine = (history: string) => history.replaceAll(/\s+/g, ' ')

const HISTORIES = [
  'on duty; drives 10 minutes; 5 minutes; his log tells 1 engine start',
  'the carrier rolls out 325; off duty; 60 minutes; the device of Truck 118 runs 325',
  // The device tells nothing of its engine while it gets the program.
  `the carrier rolls out 325 slowly; off duty; 1 minutes; the device of Truck 118 runs 312; on duty; drives 5 minutes;
    the device of Truck 118 runs 325`,

  // Another company's truck was near, and his own wasn't.
  `the carrier lists neither devices nor VINs; on duty; drives 5 minutes; the device of Truck 118 is exchanged; 10 minutes;
    drives 10 minutes; takes Truck 124; drives 5 minutes; midnight`,
  'the carrier lists no devices; on duty; walks to the pumps; 5 minutes; gets in; drives 10 minutes; midnight',
  'on duty; walks to the pumps; 5 minutes; gets in; drives 10 minutes; midnight',

  // Somebody else moves his truck.
  'the carrier holds phones to their trucks; on duty; gets out; 3 minutes; somebody drives off in Truck 118; 20 minutes',
  `the carrier holds phones to their trucks; on duty; gets out; 3 minutes; somebody drives off in Truck 118; 3 minutes;
    may use his phone`,

  'on duty; gets out; 3 minutes; somebody drives off in Truck 118; his phone is off for 4 minutes; 20 minutes',
  `the carrier lists no devices; on duty; gets out; 3 minutes; his phone finds no satellites;
    somebody drives off in a blue truck; 20 minutes`,

  // Another driver brings it, and leaves it to him.
  `the carrier has named him no truck; on duty; 5 minutes; somebody drives off in Truck 124; 30 minutes;
    takes Truck 124; drives 10 minutes; 5 minutes; his log tells 0 engine starts`,

  'on duty; drives 20 minutes; off duty; midnight',
  // He comes back to a truck that his phone doesn't hear until midnight.
  `on duty; drives 5 minutes; walks to the pumps; takes Truck 207; takes Truck 118 by the office; midnight;
    somebody drives off in Truck 118; 30 minutes; gets in; drives 5 minutes; 5 minutes`,
  'on duty; the device of Truck 118 tells 5 km for 3 seconds; drives 10 minutes; midnight',
  `phones are short of memory; on duty; drives 10 minutes; the device of Truck 118 tells 1 km for 45 seconds;
    drives 10 minutes; midnight`,
  // No list tells that the device was moved, and Truck 124 stands beside his.
  `on duty; drives 10 minutes; the device of Truck 118 is moved to Truck 124; 10 minutes;
    somebody drives off in Truck 124; 20 minutes; drives 10 minutes`,
  `on duty; drives 10 minutes; the device of Truck 118 is moved to Truck 124; takes Truck 124; drives 10 minutes;
    takes Truck 118; drives 10 minutes`,
  `on duty; drives 5 minutes; takes Truck 207; drives 5 minutes; the device of Truck 118 is moved to Truck 124;
    takes Truck 118; drives 5 minutes; midnight`,
  // The phone has counted the first drive from 0.
  `on duty; takes Truck 207; drives 5 minutes; the device of Truck 118 is moved to Truck 207; 5 minutes; drives 5 minutes;
    5 minutes`,
  // The workshop puts a device into his truck before midnight, and his phone hears of it after that.
  `on duty; takes Truck 207; 2 minutes; drives 10 minutes; 2 minutes; the device of Truck 118 is moved to Truck 207;
    the device of Truck 207 is listed under Truck 207; his phone is off for 80 minutes; 40 minutes`,
  // The device brings along what it recorded in the truck before.
  `on duty; walks to the pumps; somebody drives off in Truck 118; 25 minutes;
    the device of Truck 118 is moved to Truck 207; takes Truck 207; gets in; drives 5 minutes; 10 minutes`,
  `phones are short of memory; on duty; the device of Truck 118 tells 5 km for 3 seconds; drives 10 minutes;
    midnight`,

  `the carrier lists neither devices nor VINs; on duty; drives 5 minutes; walks to the pumps;
    somebody drives off in Truck 118; 25 minutes; the device of Truck 118 is moved to Truck 207; takes Truck 207; gets in;
    drives 5 minutes; 10 minutes; the carrier has 35 minutes of Truck 118`,

  // No list tells of the swap. Only the odometers show it.
  `the carrier lists no VINs; on duty; drives 5 minutes; Truck 118 and Truck 124 swap their devices; drives 5 minutes;
    1 minutes; takes Truck 124; 1 minutes; drives 5 minutes; 1 minutes; takes Truck 118; 1 minutes; drives 5 minutes;
    midnight`,

  // He takes his truck again before the carrier knows that he has left it.
  `on duty; drives 5 minutes; 1 minutes; has no network; takes Truck 207; 1 minutes; drives 5 minutes; 1 minutes; has a network;
    takes Truck 118; drives 5 minutes`,

  // A new device that the phone may not talk to yet keeps what it has recorded.
  `the carrier holds phones to their trucks; on duty; drives 5 minutes; the device of Truck 118 is exchanged;
    drives 5 minutes; the device of Truck 118 is listed under Truck 118; 40 minutes`,
  `has a tablet that is paired to Truck 118; on duty; drives 5 minutes; the device of Truck 118 is exchanged;
    drives 5 minutes; has a tablet that is paired to Truck 118; 40 minutes`,

  // The adapter is asked every ten seconds, and he names his next truck right after the halt.
  `all devices are OBD-II; on duty; will forget to tap On Duty; drives 10 minutes; takes Truck 207; 10 minutes`,

  // He drives off in the minute in which he takes it.
  'on duty; drives 5 minutes; takes Truck 124; 2 minutes; drives 5 minutes',

  // He has left Truck 118 already when he writes its post-trip.
  `the carrier holds phones to their trucks; on duty; drives 10 minutes; takes Truck 207;
    writes the post-trip of Truck 118; drives 10 minutes`,

  // Another company's truck is near, and his own isn't.
  'the carrier lists no devices; on duty; walks to the pumps; 5 minutes; somebody drives off in a red truck; 20 minutes',
  'the carrier lists no devices; the carrier rolls out 325; off duty; walks to the pumps; 60 minutes',

  // The carrier's list and the engine disagree.
  `the device of Truck 118 is listed under Truck 124; on duty; drives 10 minutes; says again that it is his;
    drives 10 minutes; midnight`,
  `the device of Truck 118 is listed under Truck 124, too; on duty; drives 10 minutes; says again that it is his;
    drives 10 minutes; midnight`,
  `the carrier lists no VINs; the device of Truck 118 is listed under Truck 124, too; on duty;
    names Truck 124; drives 5 minutes; says again that it is his; drives 5 minutes`,
  `Truck 118 has the engine computer of Truck 124; on duty; drives 10 minutes; says again that it is his;
    drives 10 minutes; midnight`,
  `on duty; drives 5 minutes; the device of Truck 118 is listed under Truck 124; says again that it is his;
    drives 5 minutes; says again that it is his; drives 5 minutes`,

  // List and engine both name the other truck.
  `the device of Truck 118 is listed under Truck 124; Truck 118 has the engine computer of Truck 124; on duty;
    drives 5 minutes; says again that it is his; his app is killed; drives 5 minutes`,

  // He has no truck yet.
  `the carrier has named him no truck; on duty; 5 minutes; somebody drives off in Truck 118; 1 minutes;
    somebody drives off in Truck 124; 1 minutes; somebody drives off in a blue truck; 20 minutes`,
  'the carrier has named him no truck; on duty; 5 minutes; takes Truck 207; drives 10 minutes; midnight',
  // He has driven before he names a truck. The one that he names may be his next one.
  ...[
    'takes Truck 207; 2 minutes; drives 5 minutes',
    'names Truck 118',
    'names Truck 118; drives 5 minutes; 10 minutes; the carrier has 18 minutes of Truck 118',
  ].map(
    (then) => `the carrier has named him no truck; the carrier lists neither devices nor VINs; on duty;
      drives Truck 118 for 8 minutes without a word; ${then}; midnight`,
  ),

  `the carrier asks before a change of trucks; on duty; the device of Truck 118 dies;
    means Truck 124 when he is asked; drives 10 minutes`,

  // He is never fast for half a minute.
  'the carrier lists neither devices nor VINs; on duty; drives 8 minutes from light to light; midnight',

  'on duty; drives 3 minutes; 2 minutes; signs out and in; 2 minutes',

  // His phone was off for a while on the road; Truck 207 has no device.
  'on duty; takes Truck 207; 2 minutes; drives 6 minutes, his phone off for 4 of them; 5 minutes',

  // One phone, two drivers.
  'on duty; drives 10 minutes; hands his phone to Renee; on duty; drives 5 minutes',

  `has a tablet that is paired to Truck 118; on duty; walks to the pumps; 5 minutes; gets in; drives 10 minutes;
    midnight`,
  `phones are short of memory; the carrier lists neither devices nor VINs; on duty; drives 5 minutes;
    the device of Truck 118 is exchanged; 10 minutes; drives 10 minutes; takes Truck 124; drives 5 minutes; midnight`,

  // His app dies as he arrives, and no device tells the way afterwards.
  'phones are short of memory; on duty; takes Truck 207; drives 5 minutes; 5 minutes',
  'phones are short of memory; all devices are OBD-II; on duty; takes Truck 124; drives 5 minutes; 5 minutes',
  // The carrier knows of his new truck, and can't tell the app that is started again.
  `on duty; his app is killed; takes Truck 207; has no network; his app is killed; drives 5 minutes; has a network;
    5 minutes`,

  // Without satellites, the device's records have no date.
  `the device of Truck 118 sees no satellites; on duty; somebody drives off in Truck 118; his phone is off for 40 minutes;
    40 minutes; the carrier has 70 minutes of Truck 118`,

  // Devices of other makes. The OBD-II adapter of Truck 124 tells no odometer.
  'all devices are OBD-II; on duty; takes Truck 124; drives 10 minutes; 5 minutes',
  `all devices are J1939; on duty; drives 5 minutes; the device of Truck 118 tells 1 km for 45 seconds; drives 5 minutes;
    midnight`,
  `all devices are PT30; the device of Truck 118 sees no satellites; on duty;
    drives 10 minutes, his phone off for 8 of them; 5 minutes`,
].map(oneLine)

async function holds(history: string): Promise<void> {
  onTestFinished(() => {
    vi.unstubAllGlobals()
  })
  vi.spyOn(console, 'debug').mockReturnValue()
  const yard = await tell(history)
  const faults = faultsOf(yard)
  if (faults.length > 0) expect.fail(['', ...yard.story, '', ...faults].join('\n'))
}

test.each(HISTORIES)('%s', holds)
