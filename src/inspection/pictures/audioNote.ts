/*
 * Records a spoken note into a temporary file and plays it back. `recorder` stands for the
 * recording under way, `lastStored` for the ending of the latest one and `player` for the sound
 * being played. Starting a recording stops the playback, and starting a playback first waits until
 * the recording is stored. `note` is what a page can show.
 */
import { reactive } from 'vue'
import { deviceLog } from '../../core/deviceLog.ts'
import { showToast } from '../../core/screen/prompts/messages.ts'
import { TEMP_FILES } from '../../core/screen/tempFiles.ts'
import { SECOND } from '../../core/text/units.ts'
import { secondsToMMSS } from '../../core/time/dateTexts.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { isIos } from '../../link_wifi_ble/linkState.ts'
import { phone } from '../../platform/phone.ts'
import type { MediaFailure, Recording, SoundPlayer } from '../../platform/senses/media.ts'
import type { FilePath } from '../../platform/storage/files.ts'
import { refused, type Tried } from '../../platform/tried.ts'
import { removePhoneFile } from './removePhoneFile.ts'

/**
 * Recording and playback share the timer name 'position', so one cancel ends the display of
 * either.
 */
const { every, cancel } = ownTimers()

const NO_MICROPHONE =
  'The microphone could not record. Please allow it for this app in the settings of your phone.'

/**
 * A promise, so that a recording can be ended while the microphone is still starting.
 */
type Recorder = Promise<{ file: FilePath; begun: Tried<Recording, MediaFailure> }>

/** A spoken note to one photo. A new note replaces the old one as soon as it is stored. */
export function audioNote() {
  const note = reactive({ audioFname: '' as FilePath | '', recordingStatus: false, audioPosition: '00:00' })
  let recorder: Recorder | undefined
  // Already resolved, so stopping before anything was recorded ends at once.
  let lastStored: Promise<void> = Promise.resolve()
  let player: SoundPlayer | undefined

  const showPosition = (ms: number) => {
    note.audioPosition = secondsToMMSS(ms / SECOND)
  }

  /** A second tap ends the recording. */
  async function startAudioRecording(): Promise<void> {
    stopPlayAudio()
    if (recorder) return stopAudioRecording()
    const mine = recordAudio()
    // Set before the wait, so that a second tap in the meantime finds it and ends the recording.
    recorder = mine
    note.recordingStatus = true
    const { begun } = await mine
    // The recording was ended, or replaced by a newer one, while the microphone started. Its timer
    // must not start now.
    if (recorder !== mine) return
    if (!begun.ok) {
      deviceLog(`startAudioRecording failed: ${begun.why} ${begun.detail}`)
      showToast(NO_MICROPHONE, 'long', 'top')
      return stopAudioRecording()
    }
    const begunAt = Date.now()
    showPosition(0)
    // Counted from the beginning, not by ticks, so a late tick doesn't make the time wrong.
    every('position', SECOND, () => showPosition(Date.now() - begunAt))
  }

  async function recordAudio(): Recorder {
    const file: FilePath = `${TEMP_FILES}/${Date.now()}${(await isIos()) ? '.wav' : '.mp3'}`
    // A phone without media counts as a failed beginning.
    return { file, begun: (await phone.media?.recordSound(file)) ?? refused('failed') }
  }

  /** Resolves when the note's file is complete. */
  function stopAudioRecording(): Promise<void> {
    stopPlayAudio()
    if (recorder) lastStored = keep(recorder)
    recorder = undefined
    note.recordingStatus = false
    return lastStored
  }

  // If the recording never began or can't be stopped properly, the earlier note stays.
  async function keep(ended: Recorder): Promise<void> {
    const { file, begun } = await ended
    if (!begun.ok) return
    const stored = await begun.value.stop()
    if (!stored.ok) return deviceLog(`Media Error: ${stored.detail}`)
    const earlier = note.audioFname
    // The new name is set before the old file goes, so `note` doesn't name a removed file.
    note.audioFname = file
    await removePhoneFile(earlier)
  }

  async function startPlayAudio(): Promise<void> {
    await stopAudioRecording()
    if (!note.audioFname) return
    const sound = await phone.media?.playSound(note.audioFname)
    if (!sound?.ok) return deviceLog(`playAudio():Audio Error: ${sound?.detail}`)
    // Another playback may have started while this sound was loading.
    stopPlayAudio()
    const playing = sound.value
    player = playing
    every('position', SECOND, () => showPosition(playing.positionMs()))
    playing.setVolume(1)
    playing.start()
    await playing.ended
    // A later playback may have taken over, and must not be stopped by the end of this one.
    if (player === playing) stopPlayAudio()
  }

  function stopPlayAudio(): void {
    cancel('position')
    player?.stop()
    player = undefined
  }

  return { note, startAudioRecording, stopAudioRecording, startPlayAudio }
}
