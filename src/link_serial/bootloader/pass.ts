// Each connection of the framed device leads through its bootloader. Only there can its program be replaced.
import { configText, storeSettings } from '../../config/settings.ts'
import { record } from '../../core/record.ts'
import { type RaisedPrompt, raisePrompt } from '../../core/screen/prompts/prompt.ts'
import { SECOND } from '../../core/text/units.ts'
import { ownTimers, wait } from '../../core/time/timers.ts'
import { saveEldEvent } from '../../elog/events/eldEvents.ts'
import { addToLog } from '../../records/engine/engineLink.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { duty } from '../../records/log/duty.ts'
import { SLEEPER } from '../../records/log/elogRow.ts'
import { sendRunCommand } from '../connection/commandQueue.ts'
import { noteProcessedResponse } from '../connection/serialState.ts'
import { setDeviceTime } from '../framed/deviceTime.ts'
import { type Block, flashWrites, versionAt } from './hexImage.ts'
import { readImage } from './image.ts'
import { bootloader } from './plan.ts'
import { type Dialogue, dialogue, sumOf } from './requests.ts'

const { after, cancel } = ownTimers()

/**
 * The keys include the words with which `readImage` turns an image down, so `replaceProgram` can
 * return them as they are.
 */
const OUTCOMES = {
  installed: 'The engine device has its new firmware.',
  'not named': 'No firmware is named for the engine device. It keeps the one that it has.',
  missing: 'The firmware for the engine device could not be read. It keeps the one that it has.',
  empty: 'The firmware for the engine device is empty. It keeps the one that it has.',
  cut: 'The firmware for the engine device is not complete. It keeps the one that it has.',
  damaged: 'The firmware for the engine device is damaged. It keeps the one that it has.',
  refused: 'The engine device did not allow new firmware. It keeps the one that it has.',
  'broken off': 'The update of the engine device broke off. Its firmware is not complete.',
  'link lost': 'The update of the engine device broke off. It begins again with the next connection.',
}
type Outcome = keyof typeof OUTCOMES

const pass = record<{ talk?: Dialogue; notice?: RaisedPrompt }>(() => ({}))

/**
 * Asks the device into its bootloader, replaces the program if that is due, and starts the
 * application. A question that is open when the link ends is never answered, so the pass then
 * stops at that `await`.
 */
export async function bootloaderPass(): Promise<void> {
  const talk = dialogue()
  pass.talk = talk
  bootloader.isInBootloader = true
  const entered = await talk.ask('enter')
  // A device that doesn't answer is in its bootloader already.
  addToLog(`Enter Bootloader: ${entered === 'no' ? 'Fail' : 'Success'}`)
  // Read before `lacksProgram`, which sets the order itself. A repair that nobody ordered is thus
  // told only when it succeeds, not at each connection where it fails.
  const isOrdered = bootloader.isUpdateOrdered
  if (entered !== 'no' && (isOrdered || (await lacksProgram(talk)))) {
    const outcome = await replaceProgram(talk)
    if (isOrdered || outcome === 'installed') tell(outcome)
  }
  startApplication(talk)
}

/** Call when the link has closed. */
export function endBootloaderPass(): void {
  // Otherwise the remaining steps of the start would reach into the next connection.
  cancel('application')
  pass.talk?.end()
  pass.talk = undefined
  // The order still stands here, so the next pass writes the firmware from its beginning.
  if (bootloader.isErased) tell('link lost')
}

export function takeBootloaderReply(packet: Uint8Array): void {
  const sum = sumOf(packet)
  // The sum is sent with its high byte first. For the bytes 0x7d, 0x12, 0, 7, 0x52 it is 232, so 0
  // and 232 must follow. A packet that fails this isn't heard, and the open question goes on
  // waiting.
  const expected = 256 * packet[packet.length - 2] + packet[packet.length - 1]
  if (sum === expected) {
    noteProcessedResponse()
    malfunctions.synchronizeError = 0
    pass.talk?.hear(packet)
    return
  }
  addToLog(`BAD PACKET (BL): Checksum mismatch, ${sum} != ${expected}`)
  // A good packet sets the count back to 0. In a longer row of bad ones, the fifth and later ones
  // report nothing more.
  if (++malfunctions.synchronizeError === 4 && duty.currentDuty > SLEEPER)
    void report('Plugin not able to synchronize', 'E')
}

/** An earlier update of this device broke off, and its program is still damaged: the same firmware is written again. */
async function lacksProgram(talk: Dialogue): Promise<boolean> {
  // The setting reads `address/name`. When it is empty, `flashFile` is undefined and there is
  // nothing to mend.
  const [address, flashFile] = configText('UNFINISHED_FLASH').split('/')
  if (!flashFile || address !== configText('MODEM_ADDRESS')) return false
  const answer = await talk.ask('program')
  // The program is whole after all, so the note is dropped. Silence keeps it for the next
  // connection.
  if (answer === 'yes') forgetFlash()
  if (answer !== 'no') return false
  Object.assign(bootloader, { isUpdateOrdered: true, flashFile })
  return true
}

function rememberFlash(): Promise<boolean> {
  bootloader.isErased = true
  // Only the last part of the path is kept, as `lacksProgram` splits the setting at its slashes.
  const name = bootloader.flashFile.split('/').at(-1)
  return storeSettings({ UNFINISHED_FLASH: `${configText('MODEM_ADDRESS')}/${name}` })
}

/** The device has a whole program. */
function forgetFlash(): void {
  Object.assign(bootloader, { isErased: false, isUpdateOrdered: false })
  void storeSettings({ UNFINISHED_FLASH: '' })
}

/**
 * Everything that can turn the update down without harm comes before the erase: the boot version,
 * the check of the present program and the reading of the image.
 */
async function replaceProgram(talk: Dialogue): Promise<Outcome> {
  // The notice of an earlier update, perhaps of its success, must not stand any longer.
  pass.notice?.withdraw()
  if ((await talk.ask('boot version')) === 'no') {
    addToLog('Failed to get Boot Version')
    return 'refused'
  }
  const isWhole = (await talk.ask('verify')) === 'yes'
  noteProgram(isWhole)
  // With a damaged program and no name, the default firmware is taken. With a whole program and no
  // name, `readImage` answers `not named` and the device is left alone.
  if (isWhole) await talk.ask('signature')
  else bootloader.flashFile ||= firmware.DEFAULT_FW

  const image = await readImage(bootloader.flashFile)
  if (typeof image === 'string') return image
  for (const [number, address] of [0x3008, 0x54ff0].entries())
    addToLog(`Flash File Version ${number + 1}: ${versionAt(image, address)}`)

  // Stored before the erase: if the app ends at any moment after it, the next connection still
  // knows which device needs which file. Should the erase be refused, the note does no harm, as
  // `lacksProgram` clears it once the program proves whole.
  await rememberFlash()
  addToLog('Erasing Application')
  if ((await talk.ask('erase')) === 'no') return 'refused'
  return finish(talk, await write(talk, image))
}

async function write(talk: Dialogue, image: Block[]): Promise<boolean> {
  addToLog('Writing to flash . . .')
  for (const part of flashWrites(image, bootloader.maxByteCount)) {
    // A part that isn't confirmed may leave a hole in the program.
    if ((await talk.ask('write', part)) !== 'yes') return false
    await wait(SECOND / 4)
  }
  return true
}

/**
 * Verifies even after a part went unconfirmed, since the answer decides whether the note of the
 * unfinished flash may go. Silence counts as not whole. `installed` needs both: all parts
 * confirmed and the program verified.
 */
async function finish(talk: Dialogue, isWritten: boolean): Promise<Outcome> {
  const isWhole = (await talk.ask('verify')) === 'yes'
  noteProgram(isWhole)
  if (isWhole) forgetFlash()
  addToLog(isWhole ? 'Application verified' : 'Application Could not be verified')
  await talk.ask('reset')
  return isWritten && isWhole ? 'installed' : 'broken off'
}

function noteProgram(isWhole: boolean): void {
  if (!isWhole) addToLog('Failed to verify Application')
  // Compares with the state from before, so the event is saved when the program turns bad and not
  // at each further check. The new state must be set after this line.
  if (!isWhole && !malfunctions.pluginProgramFail) void report('Plugin Program Failure', 'O')
  malfunctions.pluginProgramFail = !isWhole
}

const report = (text: string, eventCode: string) =>
  saveEldEvent(text, { eventCode, freq: malfunctions.eldEventReportFrequency })

function tell(outcome: Outcome): void {
  pass.notice?.withdraw()
  pass.notice = raisePrompt({ title: 'FIRMWARE UPDATE', msg: OUTCOMES[outcome], buttons: ['Ok'] })
}

/**
 * Leaves the bootloader. The device begins to report when it has been told the time twice, and then the run command with its
 * password.
 */
function startApplication(talk: Dialogue): void {
  addToLog('Jumping to Application')
  // Ends the order even if the update failed. The stored note is left, and through it the next
  // connection can still mend a damaged program.
  Object.assign(bootloader, { isUpdateOrdered: false, flashFile: '', isErased: false })
  if (!talk.jump()) return
  // The time is set after 2 and 4 seconds, the run command follows after 6. Each step starts the
  // next under the same name, so one `cancel('application')` stops the chain wherever it stands.
  after('application', 2 * SECOND, () => {
    bootloader.isInBootloader = false
    setDeviceTime()
    after('application', 2 * SECOND, () => {
      setDeviceTime()
      after('application', 2 * SECOND, () => {
        addToLog('Issue Run Command defDoneResetDevice')
        sendRunCommand()
      })
    })
  })
}
