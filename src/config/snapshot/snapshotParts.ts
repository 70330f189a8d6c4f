import { toRaw } from 'vue'
import { banners } from '../../records/app/banners.ts'
import { dashboard } from '../../records/app/dashboard.ts'
import { display } from '../../records/app/display.ts'
import { carrier } from '../../records/carrier/carrier.ts'
import { lte } from '../../records/carrier/lte.ts'
import { mobileSettings } from '../../records/carrier/mobileSettings.ts'
import { officeMessages } from '../../records/carrier/officeMessages.ts'
import { referenceLists, setActivejobs } from '../../records/carrier/referenceLists.ts'
import { uploads } from '../../records/carrier/uploads.ts'
import { videoCall } from '../../records/carrier/videoCall.ts'
import { engineTuning } from '../../records/engine/engineTuning.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { malfunctions } from '../../records/engine/malfunctions.ts'
import { motion } from '../../records/engine/motion.ts'
import { pairingReport } from '../../records/engine/pairingReport.ts'
import { begunDays } from '../../records/log/begunDays.ts'
import { eLogData } from '../../records/log/eLogData.ts'
import { eldSummaryObj } from '../../records/log/eldSummaryObj.ts'
import { hoursLeft } from '../../records/log/hoursLeft.ts'
import { specialExemption } from '../../records/log/specialExemption.ts'
import { unassignedDriving } from '../../records/log/unassignedDriving.ts'
import { jobList, joblist } from '../../records/route/jobList.ts'
import { positionLoss } from '../../records/route/positionLoss.ts'
import { routeData } from '../../records/route/routeData.ts'
import type { JobsRow } from '../../records/rows/route/jobs.ts'
import { company } from '../signIn.ts'

/** A part of the app's state: what goes into a snapshot, and how it is restored. */
type Kept = { take: () => unknown; bringBack: (value: never) => void }
type Part = Kept & { name: string; column?: keyof JobsRow }

/** Keeps all fields of a record, or only `keys`. A stored value of another type than the app's, say a text for a list, isn't restored. */
export function fieldsOf<T extends object>(record: T, keys?: (keyof T)[]): Kept {
  return {
    take: () => (keys ? Object.fromEntries(keys.map((key) => [key, record[key]])) : toRaw(record)),
    bringBack(value: Partial<T>) {
      for (const key of keys ?? (Object.keys(value) as (keyof T)[])) {
        if (isSameKind(record[key], value[key])) record[key] = value[key] as T[keyof T]
      }
    },
  }
}

function isSameKind(present: unknown, stored: unknown): boolean {
  if (stored === undefined || stored === null) return false
  const isOpen = present === undefined || present === null
  return isOpen || (typeof present === typeof stored && Array.isArray(present) === Array.isArray(stored))
}

const listOf = <Key extends string>(record: Record<Key, object[]>, key: Key): Kept => ({
  take: () => toRaw(record[key]),
  bringBack(value: object[]) {
    if (Array.isArray(value)) record[key] = value
  },
})

function together(...parts: Kept[]): Kept {
  return {
    take: () => Object.assign({}, ...parts.map(({ take }) => take())),
    bringBack(value) {
      for (const { bringBack } of parts) bringBack(value)
    },
  }
}

const keysOf = <T extends object>(record: T) => Object.keys(record) as (keyof T)[]

/** Stored for people and systems that read the snapshot. It isn't restored, as the next run finds it out by itself. */
const onlyToRead = (take: () => unknown): Kept => ({ take, bringBack: () => undefined })

const RUN_TIME_STATE = together(
  onlyToRead(() => ({ ...eLogData, ...hoursLeft })),
  // A call that rang when the last run ended is over by now.
  onlyToRead(
    fieldsOf(videoCall, ['callActive', 'incomingCallTime', 'incomingCallChannel', 'incomingCallMessage'])
      .take,
  ),
  fieldsOf(carrier, keysOf(carrier)),
  fieldsOf(
    positionLoss,
    keysOf(positionLoss).filter((key) => key !== 'locationError'),
  ),
  fieldsOf(malfunctions, [
    'lastPowerMalfunctionReport',
    'lastUnidentDriveMalfunctionReport',
    'lastSyncMalfunctionReport',
    'lastDataTxReport',
    'lastDataTxMalfunctionReport',
  ]),
  fieldsOf(officeMessages, ['ratingScheduleID', 'ratingMessage', 'ratingResponse']),
  fieldsOf(uploads, ['lastFullUpload', 'logUploadFrequency', 'logUploadFromDate']),
  fieldsOf(referenceLists, ['commodities']),
  fieldsOf(specialExemption, keysOf(specialExemption)),
  fieldsOf(engineTuning, keysOf(engineTuning)),
  fieldsOf(firmware, ['chunkSize']),
  fieldsOf(pairingReport, ['fobIDAssign', 'fobIDTruck']),
  fieldsOf(jobList, ['enterCommodityList', 'visits']),
  // The home page shows the last run's banners until the carrier has answered.
  fieldsOf(banners, ['banner']),
  fieldsOf(dashboard, ['localMileDiffDashBoardOffset']),
)

const SERVER_SETTINGS = together(fieldsOf(mobileSettings), fieldsOf(motion, ['BlockAppInMotion']))

const ROUTE = together(
  fieldsOf(routeData, keysOf(routeData)),
  fieldsOf(begunDays, keysOf(begunDays)),
  fieldsOf(company, keysOf(company)),
  fieldsOf(display, ['dimLevel']),
)

/** Each part is a line of the snapshot's file. Other systems find a line by its number, so a new part goes to the end. */
export const SNAPSHOT_PARTS: Part[] = [
  { name: 'jobs', column: 'jobsjson', ...onlyToRead(joblist) },
  { name: 'mobileSettings', column: 'mobilesettings', ...SERVER_SETTINGS },
  { name: 'routeData', column: 'routedata', ...ROUTE },
  { name: 'daylist', column: 'daylist', ...listOf(jobList, 'daylist') },
  {
    name: 'activejobs',
    column: 'activejobs',
    take: () => referenceLists.activejobs,
    bringBack: setActivejobs,
  },
  { name: 'assetList', column: 'assetlist', ...listOf(referenceLists, 'assetList') },
  { name: 'jobRates', column: 'jobrates', ...listOf(referenceLists, 'jobRates') },
  { name: 'driverList', column: 'driverlist', ...listOf(referenceLists, 'driverList') },
  { name: 'lte', column: 'lte', ...fieldsOf(lte) },
  { name: 'eLogData', column: 'elogdata', ...RUN_TIME_STATE },
  { name: 'eldSummaryObj', column: 'eldsummary', ...listOf(eldSummaryObj, 'days') },
  { name: 'joblistAll', column: 'joblistall', ...listOf(jobList, 'joblistAll') },
  { name: 'unassignedDriving', ...listOf(unassignedDriving, 'drives') },
]
