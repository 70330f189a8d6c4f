// Each run of the app loads this module anew, and all of the app with it. A test reaches that run only through what
// `runApp` returns.
import { db } from '../../src/config/db.ts'
import { takeTrailer } from '../../src/config/lookups/routeVehicle.ts'
import { storeSettings } from '../../src/config/settings.ts'
import { pageStack, pushPage, topPage } from '../../src/core/screen/pages/pageStack.ts'
import { busy } from '../../src/core/screen/prompts/busy.ts'
import { modalButton, prompt } from '../../src/core/screen/prompts/prompt.ts'
import { cancelAll } from '../../src/core/time/timers.ts'
import { lockElog } from '../../src/elog/certification.ts'
import { readDay } from '../../src/elog/changeDay.ts'
import { queueAgain } from '../../src/elog/wholeDays.ts'
import { openCameraPage } from '../../src/inspection/pictures/cameraPage.ts'
import { storeDelivery } from '../../src/jobs/delivery/deliveryRow.ts'
import { makeLocation } from '../../src/jobs/made/locations.ts'
import { changeStops } from '../../src/jobs/made/stops.ts'
import { storeTrailer } from '../../src/jobs/made/trailers.ts'
import { askToLogin } from '../../src/login/login.ts'
import { signInWith } from '../../src/login/signIn.ts'
import { saveRouteDetails } from '../../src/papers/saveRouteDetails.ts'
import { type Phone, usePhone } from '../../src/platform/phone.ts'
import { become, setCurrentDuty } from '../../src/recording/dutyChange.ts'
import { getUnassignedDrivingFromLocal } from '../../src/recording/unidentified/unidentifiedDriving.ts'
import { appState } from '../../src/records/app/appState.ts'
import type { timezoneList } from '../../src/records/app/timezoneList.ts'
import { referenceLists } from '../../src/records/carrier/referenceLists.ts'
import { duty } from '../../src/records/log/duty.ts'
import { unassignedDriving } from '../../src/records/log/unassignedDriving.ts'
import { jobList } from '../../src/records/route/jobList.ts'
import { routeData } from '../../src/records/route/routeData.ts'
import { connectParts } from '../../src/start/connectParts.ts'
import { openLog } from '../../src/start/openLog.ts'
import { startUp } from '../../src/start/startUp.ts'
import { uploadEngineData } from '../../src/upload/engine/transitions.ts'
import { unsentDays } from '../../src/upload/log/logDays.ts'
import { uploadELD } from '../../src/upload/log/logUpload.ts'
import type { Driver } from '../carrier/company.ts'
import { followGlance, type Glances } from './followGlance.ts'

type Zone = (typeof timezoneList)[number]

let loaded: Promise<typeof import('../weeks/papers/hands.ts')> | undefined

/** More functions of this run. They are loaded when a test first asks for them, because most tests never do. */
function hands() {
  loaded ??= import('../weeks/papers/hands.ts')
  return loaded
}

/** Resolves when the log is open. `started` resolves when the driver can work or sign in. */
export async function runApp(phone: Phone, handset: Glances) {
  usePhone(phone)
  connectParts()
  await openLog()
  followGlance(handset)
  return {
    started: startUp(),
    ...{ appState, busy, duty, prompt, routeData },
    ...{ become, db, lockElog, modalButton, queueAgain, readDay, setCurrentDuty, storeSettings, topPage },
    ...{ getUnassignedDrivingFromLocal, unassignedDriving, uploadEngineData },
    ...{ changeStops, makeLocation, jobList, referenceLists },
    ...{ saveRouteDetails, storeTrailer, takeTrailer },
    ...{ openCameraPage, pageStack, pushPage, storeDelivery },
    ...{ signIn, choosesZone, unsentDays, uploadELD, hands, cancelAll },
  }
}

/** Waits at the question for the home time zone until `choosesZone`. */
async function signIn({ email, password }: Driver): Promise<void> {
  const answer = await askToLogin({ email, password, retyped: '', isNew: false }, { force: true })
  if (answer.result !== 'accepted') throw new Error(`The login ended with: ${answer.result}`)
  await signInWith(answer.reply, { remembersZone: false })
}

/** Answers the question for the home time zone, if it is asked. Without a zone the driver goes back to the login page. */
function choosesZone(zone?: Zone): void {
  const choose = pageStack.pages.at(-1)?.options.choose as ((zone?: Zone) => void) | undefined
  choose?.(zone)
}
