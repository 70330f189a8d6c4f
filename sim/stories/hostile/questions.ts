// Whatever the app asks of the carrier, by its command. What isn't asked here goes out by itself while the driver works.

import { backupPath } from '../../../src/backup/folder/backupFolder.ts'
import { uploadELOGBackupFile } from '../../../src/backup/uploads/backupUploads.ts'
import {
  checkServerForCall,
  getDriversForCompany,
  sendCallStatus,
} from '../../../src/comms/calls/callRequests.ts'
import { sendStoredLiveDiags } from '../../../src/comms/diagnostics/diagnosticFiles.ts'
import {
  loadMessages,
  readMessage,
  removeMessage,
  sendReply,
} from '../../../src/comms/messages/proMessages.ts'
import { db } from '../../../src/config/db.ts'
import { getPeopleID } from '../../../src/config/signIn.ts'
import * as command from '../../../src/core/commands.ts'
import { dayDelta, todayMidnight } from '../../../src/core/time/clock.ts'
import { getLogSnapShot, getLogSnapShotList } from '../../../src/editor/restore/logSnapShots.ts'
import { getTruckPositions } from '../../../src/home/truckMap/truckMap.ts'
import { uploadAssetLog } from '../../../src/inspection/assets/assetLogUpload.ts'
import { queueRouteChanges } from '../../../src/jobs/made/changes/routeChanges.ts'
import { removeStopAtCarrier } from '../../../src/jobs/made/stops.ts'
import { uploadRouteChanges } from '../../../src/jobs/made/upload/stopUpload.ts'
import { getJobs, WHOLE_LIST } from '../../../src/jobs/sync/getJobs.ts'
import { fetchRouteTimes, sendRouteTimes } from '../../../src/jobs/times/routeTimes.ts'
import { setArrival, setDepart, setTravel } from '../../../src/jobs/times/stopReports.ts'
import { storeFobID } from '../../../src/link_wifi_ble/pairing/unpair.ts'
import { askForPassword } from '../../../src/login/form/password.ts'
import { saveRouteDetails } from '../../../src/papers/saveRouteDetails.ts'
import { getELDSummary } from '../../../src/papers/summaries/daySummaries.ts'
import { uploadManifestUpdate } from '../../../src/papers/upload/manifestRow.ts'
import { getCityStateServer } from '../../../src/places/cityServer.ts'
import { phone } from '../../../src/platform/phone.ts'
import { getMissingDrivingRecsFromServer } from '../../../src/recording/unidentified/serverRecords.ts'
import { uploads } from '../../../src/records/carrier/uploads.ts'
import { CANADIAN_PRE_TRIP } from '../../../src/records/log/elogRow.ts'
import { jobList } from '../../../src/records/route/jobList.ts'
import { chooseServers } from '../../../src/server/hosts/serverChoice.ts'
import { getActiveJobs, getAssetList } from '../../../src/server/lists/companyLists.ts'
import {
  getDOTInspectionUnlockCode,
  getMobileVideos,
  getPreviousAssetInspections,
} from '../../../src/server/lists/onDemand.ts'
import { loadMobileSettings } from '../../../src/server/mobileSettings.ts'
import { uploadPeriodicRecords } from '../../../src/upload/engine/periodic.ts'
import { uploadEngineSamples } from '../../../src/upload/engine/samples.ts'
import { uploadEngineData } from '../../../src/upload/engine/transitions.ts'
import { downloadLog } from '../../../src/upload/log/logDownload.ts'
import { getAllManifest } from '../../../src/upload/manifestDownload.ts'
import { restoreGPSDayFromServer, restoreGPSFromServer } from '../../../src/upload/positionDownload.ts'
import { uploadSendQueue } from '../../../src/upload/sendQueue/sendQueue.ts'

/** Puts a row into a table of things that wait to be sent. */
function queue(table: string, row: Record<string, number | string>) {
  // One placeholder stands for each column. `fill` overwrites the names in the array that
  // `Object.keys` has just made, so the row itself stays as it was.
  const places = Object.keys(row).fill('?')
  // An array in a template is joined with commas: a row of `type`, `timesent` and `email` gives
  // `(type,timesent,email) VALUES (?,?,?)`. Keys and values of an object come in the same order,
  // so each value meets its own column. Only the values are bound. The table and column names
  // become part of the SQL, so they must be names written in this code.
  return db.write(`INSERT INTO ${table} (${Object.keys(row)}) VALUES (${places})`, Object.values(row))
}

/**
 * Worked out at each call, since the simulated clock moves on between the rounds of a test.
 */
const yesterday = () => dayDelta(todayMidnight(), -1)
/**
 * The columns that the `enginetrans` and `periodic` rows have in common. It is a function, so that
 * each row gets the time at which it is queued and not the time at which this module was loaded.
 */
const engineRow = () => ({ recordtime: Date.now(), transtime: Date.now(), assetid: 41, uploaded: 0 })
/**
 * The first entry of the phone's list with a positive `JobID` lends its `RouteDetailID`. An empty
 * list, or one without such an entry, gives 0, so the questions about a stop can be asked even
 * after a senseless answer has emptied the list.
 */
const aStop = () => jobList.joblistAll.find(({ JobID }) => JobID > 0)?.RouteDetailID ?? 0

/**
 * The server test calls every entry without arguments in each of its rounds, and at the end
 * compares the keys with the `FUNC` of the requests that went out. So an entry must bring about a
 * request with the command that is its key, and must be able to do so again and again on the same
 * phone.
 */
export const QUESTIONS: Record<number, () => unknown> = {
  [command.GET_JOBS]: () => getJobs(WHOLE_LIST),
  [command.GET_MOBILE_SETTINGS]: () => loadMobileSettings({ force: true }),
  [command.GET_PRO_LOCATIONS]: getTruckPositions,
  [command.GET_MESSAGES]: () => loadMessages(),
  // Reading and removing share one command. Both start together, on different messages, so neither
  // gets in the way of the other.
  [command.UPDATE_MESSAGES]: () => Promise.all([readMessage(90001), removeMessage(90002)]),
  [command.REPLY_MESSAGE]: () => sendReply('On my way', 50100),
  // `aStop()` stands inside the arrow, so the stop is looked up in the list as it is when the
  // question is asked. The same goes for the two below.
  [command.SET_ARRIVAL]: () => setArrival(aStop()),
  [command.SET_TRAVEL]: () => setTravel(aStop()),
  [command.SET_DEPART]: () => setDepart(aStop()),
  [command.GET_ROUTE_TIMES]: fetchRouteTimes,
  // `slice` takes what there is when the list holds fewer than three entries, and passes on a new
  // array instead of the app's own list.
  [command.SET_ROUTE_TIMES]: () => sendRouteTimes(jobList.joblistAll.slice(0, 3)),
  [command.SET_ROUTE_DETAILS]: () => saveRouteDetails(),
  [command.GET_ACTIVE_JOBS]: () => getActiveJobs({ force: true }),
  [command.GET_ASSET_LIST]: () => getAssetList({ force: true }),
  [command.DOWNLOAD_ELD_TO_DEVICE]: () => downloadLog(todayMidnight()),
  [command.GET_CITY_STATE]: () => getCityStateServer(37.1, -94.5),
  [command.GET_API_SERVER]: chooseServers,
  [command.STORE_PHONE_LOG]: async () => {
    // The sender gets no argument and has to find the file in storage, so the write must have
    // ended before it starts.
    await phone.files.write(backupPath('DiagnosticLive-7.txt'), 'x')
    await sendStoredLiveDiags()
  },
  [command.SEND_ELOG_BACKUP_FILE]: () => uploadELOGBackupFile(todayMidnight()),
  [command.DELETE_ROUTE_ITEM]: () => removeStopAtCarrier(7),
  [command.CHECK_FOR_CALL]: checkServerForCall,
  [command.GET_ELOG_SNAPSHOT_LIST]: () => getLogSnapShotList(yesterday()),
  [command.GET_ELOG_SNAPSHOT]: () => getLogSnapShot(yesterday(), 1),
  [command.GET_DOT_INSPECTION_UNLOCK_CODE]: getDOTInspectionUnlockCode,
  [command.RESET_PASSWORD]: () => askForPassword('dale.hutchins@springriver.example'),
  [command.GET_ELD_SUMMARY]: () => getELDSummary(),
  [command.GET_MOBILE_VIDEOS]: getMobileVideos,
  // 41 is also the `assetid` or `tractorid` of the rows that are queued further down.
  [command.GET_PREVIOUS_ASSET_INSPECTIONS]: () => getPreviousAssetInspections(41, yesterday()),
  [command.GET_ALL_MANIFEST]: getAllManifest,
  [command.STORE_FOB_ID]: () => storeFobID('98CDAC5E0999', 42),
  [command.RESTORE_GPS_FROM_SERVER]: restoreGPSFromServer,
  // The person is looked up when the question is asked, because nobody is signed in yet when this
  // module loads.
  [command.GET_DAY_GPS_FROM_SERVER]: () => restoreGPSDayFromServer(yesterday(), getPeopleID()),
  [command.GET_PERIODIC_DRIVING]: () => getMissingDrivingRecsFromServer(41, yesterday()),
  [command.SET_CALL_STATUS]: () => sendCallStatus('7', 3),
  [command.GET_PEOPLE_LIST]: getDriversForCompany,
  // This and most of the entries below have two steps: a row is put into its table, and then the
  // upload that empties such tables is called. Without the `await` between them the upload could
  // read the table before the row is there, and no request would go out. Each call queues a new
  // row, so later rounds have something to send as well.
  [command.SEND_ENGINE_DATA]: async () => {
    await queue('enginetrans', { ...engineRow(), type: 1, speed: 3 })
    await uploadEngineData()
  },
  [command.SEND_PERIODIC_DATA]: async () => {
    // What `engineRow` gives is spread first. A column named after it would win over one of the
    // same name.
    await queue('periodic', { ...engineRow(), peopleid: getPeopleID(), iosixstr: '1250,88,5000.5' })
    await uploadPeriodicRecords({ force: true })
  },
  [command.SEND_ECU_DATA]: async () => {
    const sample = { ecutime: Date.now(), lat: '37.06', lon: '-94.54', kph: 0, rpm: 700 }
    // This row doesn't build on `engineRow`: its time stands in `ecutime`, and it has neither
    // `recordtime` nor `transtime`.
    await queue('ecu', { peopleid: getPeopleID(), assetid: 41, ...sample })
    await uploadEngineSamples({ force: true })
  },
  [command.SEND_SENDQUEUE]: async () => {
    // Usually a mail waits until the log that it is made of has been sent.
    uploads.waitForLogUpload = false
    // The flag lowered above belongs to the `uploads` object that the whole app shares, and
    // nothing here raises it again. It is lowered before the row is queued, so the upload that
    // follows finds it down.
    await queue('sendqueue', { type: 1, timesent: Date.now(), email: 'officer@state.example' })
    await uploadSendQueue()
  },
  [command.SEND_INSPECTION_LOG]: async () => {
    // `inspectitems` is a text that holds JSON, here an object without entries.
    const inspection = { type: CANADIAN_PRE_TRIP, logtime: Date.now(), inspectitems: '{}' }
    await queue('assetlog', { peopleid: getPeopleID(), assetid: 41, ...inspection })
    await uploadAssetLog()
  },
  [command.SET_ASSET_MILEAGE]: async () => {
    // The same `uploadAssetLog` serves this question and the inspection above. What differs is the
    // table in which the row waits, and with it the command that is expected to go out.
    await queue('initodometer', { peopleid: getPeopleID(), tractorid: 41, odometer: 252400 })
    await uploadAssetLog()
  },
  [command.UPDATE_DAILY_MANIFEST]: async () => {
    // The `routeid` of this row is a time: the midnight with which yesterday began.
    await queue('manifestupdate', { peopleid: getPeopleID(), routeid: yesterday(), tractorid: 41 })
    await uploadManifestUpdate()
  },
  [command.SET_UNSCHEDULED_STOP]: async () => {
    // Here the app's own function queues the change, in place of `queue`. It takes a list, even
    // for a single change.
    await queueRouteChanges([{ type: 'R', stoptime: Date.now(), stopID: 7 }])
    await uploadRouteChanges()
  },
}
