import { computed, reactive } from 'vue'
import { deviceLog } from '../../core/deviceLog.ts'
import { confirmMessage, showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { dayAndTime, secondsToMMSS } from '../../core/time/dateTexts.ts'
import { text } from '../../i18n/text.ts'
import { phone } from '../../platform/phone.ts'
import { removePhoneFile } from '../pictures/removePhoneFile.ts'
import { ARCHIVED, RECORDED_VIDEOS, readSegments, type Segment, type SegmentFolder } from './segments.ts'
import './texts.ts'

export const segmentTitle = ({ vidStart, vidFileName }: Segment) =>
  vidStart > 0 ? dayAndTime(vidStart) : vidFileName

export const lengthOf = ({ vidStart, vidEnd }: Segment) => secondsToMMSS((vidEnd - vidStart) / SECOND)

export function segmentList(folder: SegmentFolder) {
  const page = reactive({ videoList: [] as Segment[], sortDesc: false, isLoading: false })
  const sorted = computed(() => {
    const upwards = page.videoList.toSorted((one, other) => one.vidStart - other.vidStart)
    return page.sortDesc ? upwards.toReversed() : upwards
  })

  async function read(): Promise<void> {
    page.isLoading = true
    page.videoList = await readSegments(folder)
    page.isLoading = false
  }

  const play = ({ vidFileName }: Segment) => phone.media?.playFilm(`${folder}/${vidFileName}`)

  async function archive({ vidFileName }: Segment): Promise<void> {
    const moved = await phone.files.move(`${RECORDED_VIDEOS}/${vidFileName}`, `${ARCHIVED}/${vidFileName}`)
    deviceLog(`Video Archived: File ${moved.ok ? 'Moved' : 'Move Failed'} ${vidFileName}`)
    await read()
    if (moved.ok) showToast(text('File Archived.'), 'long', 'center')
    else await showMessage(text('dashcam.notArchived'), text('dashcam.title'), 'Close')
  }

  async function remove({ vidFileName }: Segment): Promise<void> {
    const question = 'Are you sure you want to remove this archived video?'
    if ((await confirmMessage(question, 'REMOVE ARCHIVE FILE', ['Yes', 'No'])) !== 1) return
    await removePhoneFile(`${ARCHIVED}/${vidFileName}`)
    await read()
  }

  return { page, sorted, read, play, archive, remove }
}
