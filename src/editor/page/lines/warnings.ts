/*
 * Works out the lines on open matters, such as unidentified driving, uncertified logs or files
 * that wait to be sent, along with the co-driver and the exempt status. Each entry reads its count
 * or flag from the records when it is asked and yields a text only if there is something to tell,
 * so a line goes by itself once its matter is settled. Unidentified driving is looked up for the
 * shown day, which need not be today.
 */
import { checkMissingDataForFMCSA, isExempt } from '../../../config/facts/ruleChoices.ts'
import type { LineOf } from '../../../core/screen/lines/line.ts'
import { formatDate } from '../../../core/time/dateTexts.ts'
import { isDateAOBRD } from '../../../elog/aobrd.ts'
import { currentLogDate } from '../../../elog/day/shownDay.ts'
import { text } from '../../../i18n/text.ts'
import { viewMissingDataForFMCSA } from '../../../recording/required/missingDataPage.ts'
import { minutesUnassigned, openUnassignedDriving } from '../../../recording/unidentified/review.ts'
import { officeMessages } from '../../../records/carrier/officeMessages.ts'
import { uploads } from '../../../records/carrier/uploads.ts'
import { certification } from '../../../records/log/certification.ts'
import { routeData } from '../../../records/route/routeData.ts'
import { certifyMultipleLogs, goToChangeRequests } from '../../goToPages.ts'
import { logIsToday } from '../days/steps.ts'

/** From so many minutes of unidentified driving on, its line is urgent. */
const MUCH = 15

/**
 * Another day is named by month and day without the year, as in 06/09.
 */
const dayToView = () =>
  logIsToday()
    ? text('today, tap to view')
    : text('on {0}, tap to view', formatDate(currentLogDate(), 'MM/DD'))

/** Lines that tell what the driver should settle; a tap on most of them leads there. Reports of the engine device stand elsewhere. */
export const WARNINGS: LineOf[] = [
  {
    text() {
      // Rounded before the test, so less than half a minute gives 0 and no line.
      const minutes = Math.round(minutesUnassigned(currentLogDate()))
      return (
        minutes > 0 &&
        !isDateAOBRD(currentLogDate()) &&
        `${text('{0} minutes of unidentified driving', minutes)} ${dayToView()}`
      )
    },
    // Compares the minutes before rounding: 14.6 would read as 15 in the text and still be news,
    // while a full 15 is a warning.
    tone: () => (minutesUnassigned(currentLogDate()) < MUCH ? 'news' : 'warning'),
    tap: () => openUnassignedDriving(),
  },
  {
    text: () => checkMissingDataForFMCSA() && text('Missing Roadside Inspection Info (Tap Here)'),
    tone: 'warning',
    tap: viewMissingDataForFMCSA,
  },
  {
    text: () =>
      officeMessages.changeRequestCount > 0 &&
      text('You have a Log Change Request from the Office (Tap Here)'),
    tone: 'warning',
    tap: goToChangeRequests,
  },
  {
    text() {
      const { length } = certification.certDayList
      return length > 0 && `${text('You have')} ${length} ${text('uncertified logs (Tap to Certify)')}`
    },
    tone: 'warning',
    tap: certifyMultipleLogs,
  },
  { text: () => routeData.routeCoDriverID > 0 && `${text('Co-Driver:')} ${routeData.CoDriverName}` },
  { text: () => isExempt() && text('Exempt Driver') },
  {
    text() {
      const { sendQItems } = uploads
      const waiting = text('waiting in the queue for transmission, ensure you have an internet connection')
      // Singular and plural are separate whole texts with a place for the number: 1 gives "1
      // Item", 3 gives "3 Items".
      return sendQItems > 0 && `${text(sendQItems > 1 ? '{0} Items' : '{0} Item', sendQItems)} ${waiting}`
    },
  },
]
