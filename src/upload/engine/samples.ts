import { db } from '../../config/db.ts'
import { configNumber } from '../../config/settings.ts'
import { getCompanyID } from '../../config/signIn.ts'
import { build } from '../../core/build.ts'
import { SEND_ECU_DATA } from '../../core/commands.ts'
import { deviceLog } from '../../core/deviceLog.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { getHomeTimeZone, isDST } from '../../core/time/clock.ts'
import { ownTimers } from '../../core/time/timers.ts'
import { refused } from '../../platform/tried.ts'
import { textOf } from '../../server/fields.ts'
import { getEngineSampleAPI } from '../../server/hosts/addresses.ts'
import { exchange, isUnreached, whileConnected } from '../../server/request.ts'
import { type Uploader, uploader } from '../../server/uploader.ts'
import { batchOf, changeSent, ofNamedTrucks } from './lines.ts'
import { blockFields, firstBlock, type Sample } from './sampleBlock.ts'

const { every } = ownTimers()

const WAITING = 'SELECT id, peopleid, assetid, ecutime, lat, lon, kph, rpm FROM ecu'

const samples: Uploader = uploader<Sample[]>({
  // A second less than the loop's minute, so that none of its runs comes too early.
  spacing: () => 59 * SECOND,
  async select() {
    deviceLog('GO upload ecu records')
    // Samples without a driver are deleted. Usually there are none, and looking is faster than deleting.
    const nobodys = 'FROM ecu WHERE ifnull(peopleid, 0) <= 0'
    if ((await db.read(`SELECT 1 ${nobodys} LIMIT 1`)).length > 0) await db.write(`DELETE ${nobodys}`)
    const { isNamed, refused } = ofNamedTrucks()
    const oldest = `${WAITING} WHERE ${isNamed} ORDER BY ecutime, id LIMIT 500`
    const block = firstBlock(await db.read<Sample>(oldest, refused))
    if (block.length === 0) samples.clearSpacing()
    return batchOf(block)
  },
  send,
  acknowledge: (block) => changeSent('DELETE FROM ecu', block),
  failed({ why, detail = '' }) {
    if (!isUnreached(why)) return
    deviceLog(`[js] Failed sending ecu records ${why} ${detail}`)
    samples.clearSpacing()
  },
  goesOn: async ({ acknowledged }) => acknowledged > 0 && (await isBacklog()),
})

/** Sends the oldest samples of the engine's speed: once a minute, unless it is forced. */
export const uploadEngineSamples = samples.upload

/** Begins the loop anew, with the period that is set now. */
export function startSampleUploads(): void {
  const period = configNumber('ECU_DATA_UPLOAD_FREQ')
  every('engine samples', period > 0 ? period : MINUTE, () => void uploadEngineSamples())
}

const TAKEN = '11'

/** The server's numbers for the editions of the app. */
const AGRICULTURE = 3
const ALL_OTHERS = 1

async function send(block: Sample[]) {
  const system = build.agriculture ? AGRICULTURE : ALL_OTHERS
  const sender = { dst: isDST(), timeZone: getHomeTimeZone(), company: getCompanyID(), system }
  const options = { url: getEngineSampleAPI(), timeoutMs: whileConnected(90 * SECOND) }
  const reply = await exchange(SEND_ECU_DATA, await blockFields(block, sender), options)
  return !reply.ok || textOf(reply.value.S).split(',')[0] === TAKEN ? reply : refused('refused')
}

/** Whether another block follows at once. The setting for the upload's period also serves as the number of samples from which it does. */
async function isBacklog(): Promise<boolean> {
  const [left] = await db.read<{ count: number }>('SELECT COUNT(*) AS count FROM ecu')
  return left?.count >= Math.max(1, configNumber('ECU_DATA_UPLOAD_FREQ'))
}
