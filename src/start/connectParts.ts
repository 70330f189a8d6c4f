import { kavrinAdmin } from '../config/diagnostics.ts'
import { settingsLoaded } from '../config/loadSettings.ts'
import { configText } from '../config/settings.ts'
import { showErrorsWhile } from '../core/screen/uncaughtErrors.ts'
import { followShownDay, setDayKnowledge, trackMissing } from '../elog/day/shownDay.ts'
import { AUDIT_NOTE, saveEldEdits } from '../elog/eldEvents.ts'
import { isOutsideShortHaul100Exemption, isOutsideShortHaulNonCDL150Exemption } from '../hos/exemptions.ts'
import { setTrackLoader } from '../hos/violations.ts'
import { followLanguage } from '../i18n/language.ts'
import { getCountryForTime, getPtsForDate } from '../location/pointList.ts'
import { refreshCitiesLater } from '../places/cityServer.ts'
import { startRecording } from '../recording/startRecording.ts'
import { roadside } from '../records/roadside.ts'
import { startUploads } from '../upload/startUploads.ts'
import { followLogDays } from './newDay.ts'

/** Lower parts publish news and ask for functions: here they meet the parts that stand above them. */
export function connectParts(): void {
  showErrorsWhile(kavrinAdmin)
  startRecording()
  settingsLoaded.on(({ endedInInspection }) => {
    const note = 'App was killed while in Roadside Inspection'
    if (endedInInspection) void saveEldEdits(note, { type: AUDIT_NOTE })
  })
  followLanguage(
    () => configText('CURRENT_LANGUAGE'),
    () => roadside.startedRecap,
  )
  setDayKnowledge({
    countryAt: getCountryForTime,
    isInsideShortHaul100: () => !isOutsideShortHaul100Exemption().isOutside,
    isInsideNonCDL150: () => !isOutsideShortHaulNonCDL150Exemption().isOutside,
  })
  setTrackLoader(getPtsForDate)
  trackMissing.on(({ day }) => getPtsForDate(day))
  followShownDay()
  followLogDays()
  startUploads()
  refreshCitiesLater()
}
