import { computed, reactive } from 'vue'
import { deviceLog } from '../../core/deviceLog.ts'
import { confirmMessage, showMessage, showToast } from '../../core/screen/prompts/messages.ts'
import { SECOND } from '../../core/text/units.ts'
import { todayMidnight } from '../../core/time/clock.ts'
import { dayAndTime, secondsToMMSS } from '../../core/time/dateTexts.ts'
import { pointAt } from '../../hos/track.ts'
import { getPtsForDate } from '../../location/track/pointList.ts'
import { nearestInTable } from '../../places/locationText.ts'
import { phone } from '../../platform/phone.ts'
import { gpsList } from '../../records/route/gpsList.ts'
import { removePhoneFile } from '../pictures/removePhoneFile.ts'
import { ARCHIVED, RECORDED_VIDEOS, readSegments, type Segment, type SegmentFolder } from './segments.ts'

const NOT_ARCHIVED =
  'The recording could not be archived. Please free some space on your phone and try again.'

export const segmentTitle = ({ vidStart, vidFileName }: Segment) =>
  vidStart > 0 ? dayAndTime(vidStart) : vidFileName

/** The film's name tells when it begins, and the driver's track where he was then. */
async function townOf({ vidStart }: Segment): Promise<string> {
  const point = pointAt(gpsList.points, vidStart)
  const town = point && (await nearestInTable(point.lat, point.lon))
  return town ? `${town.city}, ${town.state}` : ''
}

export const lengthOf = ({ vidStart, vidEnd }: Segment) => secondsToMMSS((vidEnd - vidStart) / SECOND)

export function segmentList(folder: SegmentFolder) {
  const page = reactive({
    videoList: [] as (Segment & { town: string })[],
    sortDesc: false,
    isLoading: false,
  })
  const sorted = computed(() => {
    const upwards = page.videoList.toSorted((one, other) => one.vidStart - other.vidStart)
    return page.sortDesc ? upwards.toReversed() : upwards
  })

  async function read(): Promise<void> {
    page.isLoading = true
    const [films] = await Promise.all([readSegments(folder), getPtsForDate(todayMidnight())])
    page.videoList = await Promise.all(films.map(async (film) => ({ ...film, town: await townOf(film) })))
    page.isLoading = false
  }

  const play = ({ vidFileName }: Segment) => phone.media?.playFilm(`${folder}/${vidFileName}`)

  async function archive({ vidFileName }: Segment): Promise<void> {
    const moved = await phone.files.move(`${RECORDED_VIDEOS}/${vidFileName}`, `${ARCHIVED}/${vidFileName}`)
    deviceLog(`Video Archived: File ${moved.ok ? 'Moved' : 'Move Failed'} ${vidFileName}`)
    await read()
    if (moved.ok) showToast('File Archived.', 'long', 'center')
    else await showMessage(NOT_ARCHIVED, 'Dash Cam', 'Close')
  }

  async function remove({ vidFileName }: Segment): Promise<void> {
    const question = 'Are you sure you want to remove this archived video?'
    if ((await confirmMessage(question, 'REMOVE ARCHIVE FILE', ['Yes', 'No'])) !== 1) return
    await removePhoneFile(`${ARCHIVED}/${vidFileName}`)
    await read()
  }

  return { page, sorted, read, play, archive, remove }
}
