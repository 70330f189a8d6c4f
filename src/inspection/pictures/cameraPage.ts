import { reactive } from 'vue'
import { fromBase64 } from '../../core/bytes/bytes.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { oneAtATime } from '../../core/screen/oneAtATime.ts'
import { closePage } from '../../core/screen/pages/pageStack.ts'
import { confirmMessage, showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { askForSignature } from '../../core/screen/signature.ts'
import { TEMP_FILES } from '../../core/screen/tempFiles.ts'
import { momentNow } from '../../location/moment.ts'
import { phone } from '../../platform/phone.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { stopOf } from '../../records/route/jobList.ts'
import { audioNote } from './audioNote.ts'
import { removePhoneFile } from './removePhoneFile.ts'
import { storePicture } from './storePicture.ts'

export type CameraOptions = {
  /** The time of the vehicle's record or signature that the photo belongs to. It ties the two together. */
  picTime?: number
  /** In place of `picTime`, for a record whose time may change while the camera is open. Read when the photo is stored. */
  timeOfRecord?: () => number
  /** The photo is for a vehicle's record: the driver can draw on it at once, and nobody signs it. */
  dVIRPic?: boolean
  RouteDetailID?: number
  /** A tap on the photo asks for the signature. */
  tapSignature?: boolean
  pictureSaved?: () => void
}

const QUALITY = 50

const NOT_TAKEN = {
  cancelled: 'No picture was taken.',
  'not allowed': 'The app may not use the camera. Please allow it in the settings of your phone.',
  failed: 'The camera did not give a picture. Please try again.',
}
const NOT_STORED =
  'The phone could not store your picture. Nothing is lost: please free some space and save it again.'

/** `annotation` is the photo with what was drawn on it, as a data URL. */
export function openCameraPage(options: CameraOptions, annotation: () => string) {
  const {
    picTime = Date.now(),
    timeOfRecord = () => picTime,
    dVIRPic = false,
    RouteDetailID,
    tapSignature,
    pictureSaved,
  } = options
  const stop = stopOf(RouteDetailID ?? 0)
  /** When and where the photo was taken, and signed. The driver may draw on it for a while. */
  const made = { photo: momentNow(), signature: momentNow() }
  const page = reactive({
    drawPic: dVIRPic,
    canBeSigned: stop !== undefined && !dVIRPic,
    picData: '' as FilePath | '',
    drawStarted: false,
    sigFilePath: '' as FilePath | '',
    sigData: '',
    sigJobContact: '',
    inSignature: false,
    sigx: -1,
    sigy: -1,
    isBusy: false,
  })
  const audio = audioNote()
  let isOpen = true

  async function selectPicture(): Promise<void> {
    const taken = await phone.media?.takePicture(QUALITY)
    made.photo = momentNow()
    if (taken?.ok) return keepPicture(taken.value)
    showToast(NOT_TAKEN[taken?.why ?? 'failed'], 'long', 'top')
    await close()
  }

  /**
   * Moves the photo to a folder of the app's own. The phone may empty its folder for new photos before the carrier has
   * this one.
   */
  async function keepPicture(taken: FilePath): Promise<void> {
    const kept: FilePath = `${TEMP_FILES}/${Date.now()}.jpg`
    const moved = await phone.files.move(taken, kept)
    if (!moved.ok) deviceLog(`Error moving file: ${moved.why}`, 'always')
    const picture = moved.ok ? kept : taken
    if (isOpen) page.picData = picture
    else await removePhoneFile(picture)
  }

  async function giveUpPicture(): Promise<void> {
    showToast(NOT_TAKEN.failed, 'long', 'top')
    await drop()
  }

  const drawOnPic = (draws: boolean) => {
    page.drawPic = draws
  }

  async function sign(): Promise<void> {
    if (page.inSignature) return
    page.inSignature = true
    const signature = await askForSignature()
    page.inSignature = false
    if (!signature) return
    made.signature = momentNow()
    const earlier = page.sigFilePath
    page.sigFilePath = signature.filePath
    page.sigData = signature.dataURL
    page.sigJobContact = signature.sigJobContact
    await removePhoneFile(earlier)
  }

  /** Puts the signature where the driver taps. Both numbers are shares of the photo's width and height, from 0 to 1. */
  function getPosition(sigx: number, sigy: number): void {
    if (!page.canBeSigned) return
    Object.assign(page, { sigx, sigy })
    if (tapSignature && !page.sigFilePath) void sign()
  }

  const savePicture = oneAtATime(page)(async () => {
    if (!page.picData) return
    if (await store()) {
      pictureSaved?.()
      await close()
    } else await showMessage(NOT_STORED, 'Camera', 'Close')
  })

  /** The files are written first. If the app is killed in between, no row names a file that isn't there. */
  async function store(): Promise<boolean> {
    await audio.stopAudioRecording()
    const annotatepic = page.drawStarted ? await writeAnnotation() : ''
    if (annotatepic === undefined) return false
    const { sigFilePath: filepath, sigJobContact: jobcontact, sigx, sigy } = page
    const stored = await storePicture({
      pictime: timeOfRecord(),
      ...{ stop, made: made.photo },
      mainpic: page.picData,
      annotatepic,
      audiofile: audio.note.audioFname,
      signature: filepath ? { filepath, jobcontact, sigx, sigy, made: made.signature } : undefined,
    })
    if (stored) return true
    deviceLog('There was a problem saving the picture.', 'always')
    await removePhoneFile(annotatepic)
    return false
  }

  async function writeAnnotation(): Promise<FilePath | undefined> {
    const file: FilePath = `${TEMP_FILES}/${Date.now()}.png`
    const drawing = annotation()
    const written = await phone.files.write(file, fromBase64(drawing.slice(drawing.indexOf(',') + 1)))
    if (written.ok) return file
    deviceLog(`There was a problem saving the annotated picture. ${written.why}`, 'always')
    return undefined
  }

  async function cancelPictures(): Promise<void> {
    const question = 'Do you want leave without saving your pictures/audio?'
    if ((await confirmMessage(question, 'EXIT PICTURES', ['Keep', 'Discard'])) !== 2 || page.isBusy) return
    await drop()
  }

  async function drop(): Promise<void> {
    await audio.stopAudioRecording()
    await Promise.all([page.picData, audio.note.audioFname, page.sigFilePath].map(removePhoneFile))
    await close()
  }

  async function close(): Promise<void> {
    if (isOpen) await closePage('camera')
  }

  /** Called also if the app closes the page without the driver's doing. */
  function leavePictures(): void {
    isOpen = false
    phone.lifeCycle.freeOrientation()
    void audio.stopAudioRecording()
  }

  return {
    ...{ page, audio, selectPicture, giveUpPicture, drawOnPic, sign, getPosition },
    ...{ savePicture, cancelPictures, leavePictures },
  }
}
