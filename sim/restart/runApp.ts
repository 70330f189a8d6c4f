// Loaded anew for each run, and with it all of the app: a test reaches that run only through what this hands out.
import { db } from '../../src/config/db.ts'
import { takeTrailer } from '../../src/config/lookups/routeVehicle.ts'
import { storeSettings } from '../../src/config/settings.ts'
import { pageStack, pushPage, topPage } from '../../src/core/screen/pages/pageStack.ts'
import { busy } from '../../src/core/screen/prompts/busy.ts'
import { modalButton, prompt } from '../../src/core/screen/prompts/prompt.ts'
import { cancelAll } from '../../src/core/time/timers.ts'
import { generateEldFileEightDays } from '../../src/eldfile/generate.ts'
import { lockElog } from '../../src/elog/certification.ts'
import { readDay } from '../../src/elog/changeDay.ts'
import { queueAgain } from '../../src/elog/wholeDays.ts'
import { openCameraPage } from '../../src/inspection/pictures/cameraPage.ts'
import { storeDelivery } from '../../src/jobs/delivery/deliveryRow.ts'
import { createAJobFromLocation } from '../../src/jobs/made/locations.ts'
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

/** Most runs need none. */
function hands() {
  loaded ??= import('../weeks/papers/hands.ts')
  return loaded
}

/** Resolves when the log is open; `started`, when the driver can work or sign in. */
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
    ...{ changeStops, createAJobFromLocation, jobList, referenceLists },
    ...{ saveRouteDetails, storeTrailer, takeTrailer },
    ...{ generateEldFileEightDays, openCameraPage, pageStack, pushPage, storeDelivery },
    ...{ signIn, choosesZone, unsentDays, uploadELD, hands, cancelAll },
  }
}

/** Goes on when a zone is chosen. */
async function signIn({ email, password }: Driver): Promise<void> {
  const answer = await askToLogin({ email, password, retyped: '', isNew: false }, { force: true })
  if (answer.result !== 'accepted') throw new Error(`The login ended with: ${answer.result}`)
  await signInWith(answer.reply, { remembersZone: false })
}

/** Without one the driver goes back. */
function choosesZone(zone?: Zone): void {
  const choose = pageStack.pages.at(-1)?.options.choose as (zone?: Zone) => void
  choose(zone)
}
