// Photos that have waited in a dead zone, and a weak line behind it.
import { expect, test } from 'vitest'
import { db } from '../../../src/config/db.ts'
import { HOUR, SECOND } from '../../../src/core/text/units.ts'
import { wait } from '../../../src/core/time/timers.ts'
import { storePicture } from '../../../src/inspection/pictures/storePicture.ts'
import { momentNow } from '../../../src/location/moment.ts'
import { ON_DUTY } from '../../../src/records/log/elogRow.ts'
import { simulatedDay } from '../../day.ts'

/** Each of 2 MB. The line carries so many bytes a second, for all transfers together. */
const PHOTO = 2_000_000
const SPEED = 60_000

test('ten photos get through a weak line, each once', async () => {
  const photos = 10
  const { phone, time, driver, server } = await simulatedDay()
  await driver.goes(ON_DUTY)
  server.goesAway()
  for (let n = 0; n < photos; n++) {
    const mainpic = `cache/tempfiles/${n}.jpg` as const
    await phone.files.write(mainpic, 'light')
    await storePicture({ pictime: Date.now(), made: momentNow(), mainpic, annotatepic: '', audiofile: '' })
    await time.passes(SECOND)
  }
  server.comesBack()
  let running = 0
  let sent = 0
  const { upload } = phone.http
  phone.http.upload = async (url, what, timeoutMs) => {
    running++
    const begun = Date.now()
    let left = PHOTO
    try {
      while (left > 0) {
        await wait(SECOND)
        left -= SPEED / running
        sent += SPEED / running
        if (Date.now() - begun > timeoutMs)
          return { ok: false, why: 'time-out', status: 0, detail: '' } as never
      }
    } finally {
      running--
    }
    return upload(url, what, timeoutMs)
  }
  await time.passes(HOUR)
  expect((await db.read('SELECT 1 FROM picture')).length).toBe(0)
  expect(sent).toBeLessThan(1.5 * photos * PHOTO)
})
