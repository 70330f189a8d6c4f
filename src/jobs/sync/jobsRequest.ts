/*
 * Builds the fields of one request for jobs. It joins the report and the wish it is given with
 * what the records tell of the app, the truck and the link to the engine device. The stored
 * firmware list and the count of waiting positions are read first, and a failed read leaves its
 * field empty instead of stopping the request. The one thing remembered between requests is
 * whether the carrier has answered yet, which `noteOfficeTold` sets and `jobsRequest` reads.
 */
import { db } from '../../config/db.ts'
import { configText } from '../../config/settings.ts'
import { getPeopleID } from '../../config/signIn.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { record } from '../../core/record.ts'
import { SECOND } from '../../core/text/units.ts'
import { formatDate } from '../../core/time/dateTexts.ts'
import { CONNECTED, deviceReach, IN_RANGE, NOT_IN_RANGE } from '../../link_wifi_ble/linkStatus.ts'
import { phone } from '../../platform/phone.ts'
import { appState } from '../../records/app/appState.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { tabletPair } from '../../records/engine/tabletPair.ts'
import { routeData } from '../../records/route/routeData.ts'
import type { FirmwareRow } from '../../records/rows/engine/firmware.ts'
import type { Reply } from '../../server/request.ts'
import type { Report } from './report.ts'

const run = record(() => ({ isOfficeToldAnew: false }))

/** The carrier has answered. Until the first answer of a run, each request asks its office to begin this phone's logs anew. */
export function noteOfficeTold(): void {
  run.isOfficeToldAnew = true
}

/**
 * The caller's object holds `vehicle` as well, which is for the taking of the reply. Only these
 * two enter the request.
 */
type Wish = { report: Report; sixMonths: boolean }

export async function jobsRequest({ report, sixMonths }: Wish, FORCEGET: 'T' | 'F'): Promise<Reply> {
  // `loaded` is split off so that it isn't sent with the pairing.
  const { loaded, ...pairing } = tabletPair
  // The fields below are read after this wait, so they show the state at that later moment.
  const [images, waitingPositions] = await Promise.all([firmwareList(), countPositions()])
  return {
    APP_UPTIME: Math.floor((Date.now() - appState.appStartTime) / SECOND),
    JOBFILTER: 0,
    FORCEGET,
    SHUTDOWN_FLAG: appState.shuttingDown ? 'Yes' : '',
    FIRMWARE_LIST: images,
    CURRENT_FW: firmware.ioSixFwVersion,
    IOSIX_DEBUG: report.debugText,
    IOSIXMSG: engineLink.lastIoSixMsg,
    ASSETID: routeData.routeTractorID,
    TRAILERID: routeData.routeTrailerID,
    RESET_OFFICE_LOGS: run.isOfficeToldAnew ? 0 : 1,
    FOB_ID_ASSIGN: report.fobIDAssign,
    FOB_ID_TRUCK: report.fobIDTruck,
    GET_SIX_MONTHS: sixMonths ? 1 : 0,
    TABLET_PAIR: pairing.assetID ? pairing : undefined,
    PLUGIN_DETAILS: linkReport(waitingPositions),
    RATING: report.rating || undefined,
    RATINGID: report.ratingID || undefined,
  }
}

async function firmwareList(): Promise<Pick<FirmwareRow, 'devicetype' | 'fwtype' | 'version'>[]> {
  const read = await db.tryRead<FirmwareRow>('SELECT devicetype, fwtype, version FROM firmware')
  return read.ok ? read.value : []
}

/**
 * A count of 0 stays 0. An empty text means that there was no count.
 */
async function countPositions(): Promise<number | ''> {
  try {
    return (await phone.backgroundPosition?.countQueued()) ?? ''
  } catch (fault) {
    deviceLog(`bgGeo.getCount failed: ${fault}`)
    return ''
  }
}

/**
 * The table is made anew with each call, as the text for a device in range depends on
 * `coDriverNotDriving` at that moment.
 */
const linkText = () =>
  ({
    [NOT_IN_RANGE]: '',
    [IN_RANGE]: routeData.coDriverNotDriving ? '' : 'In Range',
    [CONNECTED]: 'Connected',
  })[deviceReach()]

/** The state of the link to the engine device, for the carrier's support. */
function linkReport(waitingPositions: number | ''): string {
  // A time of 0 means that it hasn't happened, and gives an empty text instead of a date in 1970.
  const timeText = (time: number) => (time ? formatDate(time, 'YYYY-MM-DD HH:mm:ss') : '')
  const pieces = {
    'Report Time': timeText(Date.now()),
    'Failed BLE Connection': timeText(engineLink.timeOfFailedConnection),
    'Failed BLE Write': timeText(engineLink.timeOfFailedWrite),
    ConnStat: linkText(),
    Buffer: engineLink.buffer,
    PeopleID: getPeopleID(),
    Plugin: configText('MODEM_SN'),
    'GPS Count': waitingPositions,
  }
  // Each pair brings its own leading bar, so two meet between pairs:
  // "|ConnStat|Connected||Buffer|12".
  return Object.entries(pieces)
    .map(([label, value]) => `|${label}|${value}`)
    .join('')
}
