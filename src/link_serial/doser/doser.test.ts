/*
 * Runs whole conversations between the app and a simulated additive doser on a simulated phone,
 * then checks what the doser received, what was stored and what the driver was told. `doserDay`
 * sets the scene: it pairs the doser, resets the shared `quor`, `fuelRecord` and `doser` records
 * and saves a starting state. A test then calls `talkToDoser` and moves the clock with
 * `time.passes`, since the dialogue advances by waits and repeated looks. The last tests need less
 * of this: they feed text straight to the parsers or to the incoming buffer.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { linkedDay } from '../../../sim/linkedDay.ts'
import { additiveDoser } from '../../../sim/truck/devices/serial/additiveDoser.ts'
import { configText, storeSettings } from '../../config/settings.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { wait } from '../../core/time/timers.ts'
import { phone } from '../../platform/phone.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { loadQuorActionLog } from './actionLog.ts'
import { DOSE, type Mode, REBOOT, SETUP, STATUS, TANK_SIZE } from './dialogue.ts'
import { processRawData } from './line.ts'
import { findDosers } from './prepareBluetooth.ts'
import { doser, fuelRecord, initializeQuor, quor } from './quor.ts'
import { loadFuelingRecord, loadQuorData, saveQuorData } from './quorFiles.ts'
import { isDoseComplete, readProgress, readReadings, readStatus } from './replies.ts'
import { talkToDoser } from './talkToDoser.ts'

/** The truck's adapter and the doser share the phone's one serial client. */
async function doserDay() {
  const day = await linkedDay({ engineDevice: 'OBD-II' })
  const tank = additiveDoser()
  tank.joins(day.phone.bluetoothSerial)
  initializeQuor()
  await findDosers()
  // Unit '1' with the default amount of 40 makes the text '40,1' that the tests look for. A
  // `doseStatus` of 1 means that no interrupted dose is pending; with 0, `dose` would stop when
  // the doser asks for the date at once.
  Object.assign(quor, { address: doser.pairedDosers[0].address, fuelUnits: '1', doseStatus: 1 })
  await saveQuorData()
  const told = () => day.phone.dialogs.open.map(({ message }) => message)
  return { ...day, tank, told }
}

const today = () => loadQuorActionLog(formatDate(Date.now(), 'MM-DD-YYYY'))

test('a dose goes into the tank once, is noted when it is done, and the engine link comes back', async () => {
  const { time, tank, device, server, told } = await doserDay()
  Object.assign(fuelRecord, { dateTime: '03/12/2026 07:10', volume: 40 })
  expect(device.isHeard()).toBe(true)
  await talkToDoser(DOSE)
  await time.passes(15 * SECOND)
  expect(device.isHeard()).toBe(false)
  // `fill` notes status 0 just before the amount goes out, while the fuel volume is cleared only
  // by `noteDose`. So in mid dose the record still holds its 40.
  expect([tank.state.begun, quor.doseStatus, fuelRecord.volume]).toEqual([['40,1'], 0, 40])
  // The driver taps again while the doser works. That changes nothing.
  await talkToDoser(DOSE)
  await time.passes(6 * SECOND)
  await talkToDoser(STATUS)
  await time.passes(MINUTE)
  expect(tank.state).toMatchObject({ begun: ['40,1'], completed: 1 })
  expect(quor).toMatchObject({
    ...{ doseStatus: 1, percentComplete: '100%', lastDosedFuelRecordTime: '03/12/2026 07:10' },
    ...{ temperature: '72F', level: '45%', willTreat: '- Will Treat 120KL', additiveAvailablePercent: 44 },
  })
  expect(fuelRecord.volume).toBe(0)
  expect(told()).toEqual([])
  expect(server.holdings.received.accessoryLogs).toHaveLength(1)
  await time.passes(10 * SECOND)
  expect(device.isHeard()).toBe(true)
})

test.each([
  { dose: 115, seconds: 3 },
  { dose: 114, seconds: 0 },
])('a dose of $dose s is done, also when the link breaks $seconds s after it', async ({ dose, seconds }) => {
  const { time, tank, told } = await doserDay()
  // 200 gallons allow trunc(1.2 * 200 / 2) + 20 = 140 looks, 2 s apart. These 280 s outlast both
  // doses, so running out of looks can't be what ends them.
  quor.fuelAmount = 200
  tank.state.doseMs = dose * SECOND
  await talkToDoser(DOSE)
  // Small steps let the break fall within 0.2 s of the end of the dose. `fill` must look for the
  // completion before it looks at `isUp`, or a dose that is done would count as interrupted.
  while (!tank.state.completed) await time.passes(SECOND / 5)
  await time.passes(seconds * SECOND)
  tank.breaksOff()
  await time.passes(MINUTE)
  expect([told(), quor.doseStatus, quor.additiveAvailablePercent]).toEqual([[], 1, 44])
})

test('the adapter of the truck hears nothing of the doser, nor the doser of it, and no log shows a password', async () => {
  const { time, tank } = await doserDay()
  await talkToDoser(DOSE)
  await time.passes(MINUTE)
  // The texts arrive as one run without line ends: '/', password, '1' for a dose, date, amount,
  // then '/', password and '3' for the status. The anchors at both ends make any byte meant for
  // the truck's adapter fail the match.
  expect(tank.state.heard).toMatch(/^\/u38604951\d\d-\d\d-\d{4} \d\d:\d\d40,1\/u38604953$/)
  const stored = await phone.files.readText('storage/quordoser.txt')
  const logs = `${engineLink.btLog}${await today()}${stored.ok && stored.value}`
  expect(logs).toContain('Dosing 100% Complete')
  expect(logs).not.toMatch(/u3860495|a5092831/)
})

test.each([
  { answer: 'Complete Dose', begun: ['40,1', '40,1'], log: 'Complete the previous dosing' },
  { answer: 'New Dose', begun: ['40,1', '40,1'], log: 'Do not complete dosing' },
  { answer: undefined, begun: ['40,1'], log: 'The last dosing was interrupted' },
])('a dose breaks off, and the driver answers $answer', async ({ answer, begun, log }) => {
  const { time, tank, told, phone, device } = await doserDay()
  await talkToDoser(DOSE)
  await time.passes(20 * SECOND)
  tank.breaksOff()
  await time.passes(10 * SECOND)
  expect(told().at(-1)).toMatch(/^There was a problem! Dosing did not complete/)
  // The status stays 0 because only `noteDose` sets it to 1 in a dose, and `fill` leaves its loop
  // without it once the line is down.
  expect([quor.doseStatus, tank.state.completed, device.isHeard()]).toEqual([0, 0, true])
  phone.dialogs.answer('Ok')

  // Also after the app was started again.
  initializeQuor()
  // `initializeQuor` has put the status back to -1. The 0 that tells of the interrupted dose must
  // come from the file that was saved as the dose began.
  await loadQuorData()
  if (answer) phone.dialogs.answer(answer)
  // Not awaited, because in the last case the question is dismissed only after a second has
  // passed.
  void talkToDoser(DOSE)
  await time.passes(SECOND)
  if (!answer) phone.dialogs.answer('dismisses')
  await time.passes(2 * MINUTE)
  expect(tank.state.begun).toEqual(begun)
  expect(await today()).toContain(log)
})

test('whoever wants an earlier dose completed gets no second one when it was complete', async () => {
  const { time, tank, phone } = await doserDay()
  // The app believes in an interrupted dose, but the doser has none and asks for the date at once.
  // `dose` then returns before it sends the date or an amount.
  quor.doseStatus = 0
  phone.dialogs.answer('Complete Dose')
  await talkToDoser(DOSE)
  await time.passes(MINUTE)
  expect(tank.state.begun).toEqual([])
  expect(quor.doseStatus).toBe(1)
})

test('too little fuel starts nothing and leaves the fueling record', async () => {
  const { time, tank } = await doserDay()
  Object.assign(fuelRecord, { volume: 9 })
  quor.fuelAmount = 9
  await talkToDoser(DOSE)
  await time.passes(MINUTE)
  // Not even the '/' has gone out, so the amount is refused before a conversation starts.
  expect([tank.state.heard, fuelRecord.volume]).toEqual(['', 9])
})

test.each<{ mode: Mode; message: string }>([
  { mode: STATUS, message: 'There was a problem getting the status. Make' },
  { mode: DOSE, message: 'There was a problem dosing the tank. Make' },
])(
  'a mute doser is tried twice, told of, and dosed by nothing later: $message',
  async ({ mode, message }) => {
    const { time, tank, told, device } = await doserDay()
    tank.state.isMute = true
    await talkToDoser(mode)
    // A try without an answer takes 5 s: 2 s of waiting, 0.5 s before the '/', and five looks of
    // 0.5 s. Two tries make 10 s, just inside these 11.
    await time.passes(11 * SECOND)
    expect(told().at(-1)).toContain(message)
    tank.state.isMute = false
    await time.passes(2 * MINUTE)
    expect(tank.state.begun).toEqual([])
    expect([doser.state, device.isHeard()]).toEqual(['free', true])
  },
)

test('the tank is out of reach after its first word: the driver is told, and the engine link comes back', async () => {
  const { time, tank, told, device, phone } = await doserDay()
  await talkToDoser(DOSE)
  // The '/' goes out after 2.5 s and its answer is seen at about 3 s. At 4 s the talk is under
  // way, but no amount has been sent.
  await time.passes(4 * SECOND)
  tank.breaksOff()
  tank.leaves(phone.bluetoothSerial)
  await time.passes(10 * SECOND)
  expect(told().at(-1)).toContain('There was a problem dosing the tank. Make')
  expect([doser.state, device.isHeard()]).toEqual(['free', true])
})

test('units, ratio and tank size are set up; a refused password changes nothing and frees the link', async () => {
  const { time, tank, device } = await doserDay()
  quor.tankCapacity = '6'
  await talkToDoser(SETUP, 80.7)
  await time.passes(MINUTE)
  // The ounces are cut, not rounded: 80.7 goes out as 80, behind unit '1' and the default ratio
  // 2000.
  expect([tank.state.setUp, doser.addSuccess]).toEqual(['1,2000,80', true])
  await talkToDoser(TANK_SIZE)
  await time.passes(MINUTE)
  expect(tank.state.tank).toBe('6')

  await storeSettings({ DOSER_PASSWORD: 'u0000000' })
  quor.ratio = '1000'
  await talkToDoser(SETUP, 80)
  await time.passes(MINUTE)
  // The ratio 1000 never reaches the doser, since 'Incorrect' ends the talk before the setup menu.
  // `addSuccess` is false again because each setup clears it at its start; otherwise the earlier
  // success would still show.
  expect([tank.state.setUp, doser.addSuccess, doser.isLockedOut]).toEqual(['1,2000,80', false, true])
  expect(device.isHeard()).toBe(true)
  expect(configText('DOSER_PASSWORD')).toBe('u0000000')
})

test('a reboot of the controller leads to one dose', async () => {
  const { time, tank } = await doserDay()
  await talkToDoser(REBOOT)
  await time.passes(2 * MINUTE)
  expect(tank.state).toMatchObject({ begun: ['40,1'], completed: 1 })
})

test('whatever the doser says, nothing is thrown, dosed or stuck', async () => {
  const { time, tank, device } = await doserDay()
  tank.state.isMute = true
  // These are pieces of real prompts and reports, so that the noise can lead the dialogue some
  // way. The question for the date is not among them, and without it no amount is sent.
  const words = [
    'Enter Password',
    'Dose=',
    'Complete',
    'Dosing ',
    '%',
    'Status=',
    'Enter Fuel',
    'KL',
    'T=',
    '\r\n',
  ]
  const noise = fc.oneof(fc.constantFrom(...words), fc.string({ unit: 'binary' }))
  await fc.assert(
    fc.asyncProperty(fc.array(noise, { maxLength: 30 }), async (texts) => {
      // With 0 left here, the driver would be asked about the earlier dose, and no answer is
      // prepared.
      quor.doseStatus = 1
      await talkToDoser(DOSE)
      for (const text of texts) {
        await time.passes(SECOND / 2)
        tank.says(text)
      }
      // All runs share one day, so each must have come to its end before the next begins.
      await time.passes(6 * MINUTE)
      expect([tank.state.begun, doser.state, device.isHeard()]).toEqual([[], 'free', true])
    }),
    { numRuns: 8 },
  )
})

test('a record from a file keeps its types, and what is no record changes nothing', async () => {
  const { phone } = await doserDay()
  await phone.files.write('storage/quordoser.txt', '{"fuelAmount":"60","ratio":7,"strange":1}\n')
  await phone.files.write('storage/fuelrecord.txt', 'torn {')
  await loadQuorData()
  await loadFuelingRecord()
  // The text "60" becomes a number because the field holds one. The number 7 is no text, so the
  // ratio keeps its default, and an unknown key is dropped.
  expect([quor.fuelAmount, quor.ratio, 'strange' in quor]).toEqual([60, '2000', false])
  expect(quor.userID).toMatch(/^[0-9a-z]{12}$/)
})

test('what the doser prints is read, however much of it has come', () => {
  // The first 'Status=' is cut short and passed over for the complete one. Leading zeros go: 080
  // is 80 and 0120 is 120.
  expect(readStatus('Status=3\r\nStatus=1,080,045,1,0120,3')).toEqual({
    ...{ doseStatus: 1, additiveAvailableOunces: 80, additiveAvailablePercent: 45 },
    ...{ fuelAmountToTreat: 120, additiveLevel: 3 },
  })
  // The last field hasn't come yet. `undefined` makes `askStatus` look again instead of storing
  // half a status.
  expect(readStatus('Status=1,080,045,1')).toBeUndefined()
  expect(readReadings('99% T= 72F Level=45% ').level).toBe('45%')
  const said = ['Complete', 'Dosing 100% Complete', 'Dosing 45% Complete', 'Complete Dosing?']
  expect(said.map(isDoseComplete)).toEqual([true, true, false, false])
  // The latest whole report counts: the torn 'Dosing 5' at the end is skipped for ' 45%', and a
  // level is no progress.
  const progress = ['Level=80%', 'Dosing 5%\r\n', 'Dosing 5%\r\nDosing 45%\r\nDosing 5']
  expect(progress.map(readProgress)).toEqual([undefined, ' 5%', ' 45%'])
})

test('a phone that takes its time to connect, and longer while it looks for the truck, doses all the same', async () => {
  const { time, tank, told, device, phone } = await doserDay()
  const { connect } = phone.bluetoothSerial
  phone.bluetoothSerial.connect = async (address, lost) => {
    // Both delays stay under the minute that `startConnection` allows.
    await wait(address === tank.device.address ? 4 * SECOND : 12 * SECOND)
    return connect(address, lost)
  }
  device.unplug()
  await time.passes(6 * SECOND)
  await talkToDoser(DOSE)
  await time.passes(2 * MINUTE)
  expect([told(), tank.state.begun, tank.state.completed]).toEqual([[], ['40,1'], 1])
})

test('a link that breaks while the amount goes out is told of once, and the next dose may begin', async () => {
  const { time, tank, told, phone } = await doserDay()
  const radio = phone.bluetoothSerial
  const { write } = radio
  radio.write = async (content) => {
    // Only the amount is held up. By then `fill` has already noted the dose as begun, so the
    // status ends at 0 although the doser got nothing.
    if (content !== '40,1') return write(content)
    tank.breaksOff()
    await wait(3 * SECOND)
    return write(content)
  }
  await talkToDoser(DOSE)
  await time.passes(MINUTE)
  expect(told()).toHaveLength(1)
  expect([quor.doseStatus, doser.state, tank.state.begun]).toEqual([0, 'free', []])
})

test('a tank that falls silent in its menu is told of, and the engine link comes back', async () => {
  const { time, tank, told, device } = await doserDay()
  await talkToDoser(DOSE)
  // The '/' is out at 2.5 s and the password follows at about 3.5 s, so the doser falls silent
  // between the two and its menu never comes.
  await time.passes(3.2 * SECOND)
  expect(tank.state.heard).toContain('/')
  tank.state.isMute = true
  await time.passes(10 * SECOND)
  expect(told().at(-1)).toContain('There was a problem dosing the tank. Make')
  await time.passes(5 * SECOND)
  expect([doser.state, device.isHeard(), tank.state.begun]).toEqual(['free', true, []])
})

test('a tank whose status was never read is dosed, and a tap right after the dose begins no second one', async () => {
  const { time, tank } = await doserDay()
  // -1 means unknown. `dose` holds back only on 0, so a new tank can still be dosed.
  quor.doseStatus = -1
  await talkToDoser(DOSE)
  await time.passes(30 * SECOND)
  // The dose is done, yet the state is 'talking' and not 'free', and that is when the second tap
  // comes.
  expect([tank.state.completed, doser.state]).toEqual([1, 'talking'])
  await talkToDoser(DOSE)
  await time.passes(MINUTE)
  expect(tank.state.begun).toEqual(['40,1'])
})

test('the reports of a long dose are never taken for its end', () => {
  // A report has 20 or 21 characters, so 700 make 14,630 and the buffer of 10,000 is cut many
  // times. A cut inside a line must not leave a bare 'Complete', which counts as the end of a
  // dose.
  for (let n = 0; n < 700; n++) {
    processRawData(new TextEncoder().encode(`Dosing ${n % 100}% Complete\r\n`))
    expect(isDoseComplete(doser.incomingQ)).toBe(false)
  }
})
