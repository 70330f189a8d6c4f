/*
 * Runs the whole way from request to delivery on a simulated phone and server, with stepped time.
 * `day` opens such a day and adds helpers that start a request and look at what reached the server
 * and the phone's storage. A promise is started first, then time is moved on, and only then is the
 * result awaited; awaiting earlier would hang, because the waits inside depend on that time.
 */
import { md5 } from 'hash-wasm'
import { beforeAll, expect, test, vi } from 'vitest'
import { simulatedDay } from '../../sim/day.ts'
import { readEldFile } from '../../sim/officer/readEldFile.ts'
import type { SimulatedUsbDrive } from '../../sim/phone/wifi.ts'
import { db } from '../config/db.ts'
import { MINUTE, SECOND } from '../core/text/units.ts'
import { dayDelta, todayMidnight } from '../core/time/clock.ts'
import { refused } from '../platform/tried.ts'
import { referenceLists } from '../records/carrier/referenceLists.ts'
import { eldSummaryObj } from '../records/log/eldSummaryObj.ts'
import { generateEldFileEightDays, generateEldFileOneDay } from './generate.ts'
import { load } from './load/load.ts'

// The first `md5` loads its program, and stepped time doesn't wait for that.
beforeAll(() => md5(''))

async function day() {
  const opened = await simulatedDay()
  const { time, server, phone } = opened
  return {
    ...opened,
    // Five seconds are more than the two that a request waits before it is queued.
    async hands(request: Parameters<typeof generateEldFileEightDays>[0]) {
      const delivery = generateEldFileEightDays(request)
      await time.passes(5 * SECOND)
      return delivery
    },
    sent: () => (server.holdings.received.sentLogs ?? []) as { SENDTYPE: number; BODY: string }[],
    async onPhone() {
      const files = await phone.files.list('storage/')
      const names = files.ok ? files.value.map(({ name }) => name) : []
      return names.filter((name) => /^.{25}\.txt$/.test(name))
    },
  }
}

/**
 * Kept before the spy replaces it. Calling `db.transact` inside the mock would call the mock
 * again.
 */
const { transact } = db
/** A full phone refuses new rows. It can still be read. */
const fillPhone = () =>
  vi
    .spyOn(db, 'transact')
    .mockImplementation(async (statements) =>
      statements.some(({ sql }) => sql.startsWith('INSERT'))
        ? refused('failed', 'full')
        : transact(statements),
    )

const waiting = async () => (await db.read('SELECT 1 FROM sendqueue')).length

test('the officer gets the log of eight days, with his comment and without a colleague’s duties', async () => {
  const { hands, sent, phone, onPhone, time } = await day()
  // Copies each duty to another person, one minute later, so that a query without the person's
  // number would bring 'not his' into the file.
  await db.write(
    `INSERT INTO elog (peopleid, logdate, status, starttime, endtime, reason)
     SELECT 77, logdate, 2, starttime + 60000, endtime, 'not his' FROM elog`,
  )
  // Both are asked for at once, and each must keep its own comment. The line break is two
  // characters and becomes two spaces.
  const both = [hands({ inspectorMessage: 'Scale 7\r\neast' }), hands({ inspectorMessage: 'again' })]
  await time.passes(MINUTE)
  expect(await Promise.all(both)).toEqual(['queued', 'queued'])

  const texts = sent().map(({ BODY }) => atob(BODY))
  const files = texts.map(readEldFile)
  expect(files.flatMap(({ faults }) => faults)).toEqual([])
  expect(files.map(({ segments }) => segments['ELD File Header Segment:'][6][3])).toEqual([
    'Scale 7  east',
    'again',
  ])
  expect(texts[0]).not.toContain('not his')
  const [name] = await onPhone()
  // Driver and day are the same, so both files have one name and the second has replaced the
  // first.
  expect(await phone.files.readText(`storage/${name}`)).toEqual({ ok: true, value: texts[1] })
})

test('what was cancelled is not sent, however late', async () => {
  const { hands, sent, time } = await day()
  // The signal is aborted right after the request has started, so one of the later checks may be
  // what stops it.
  const cancel = new AbortController()
  const delivery = hands({ cancelled: cancel.signal })
  cancel.abort()
  await time.passes(MINUTE)
  expect([await delivery, await waiting(), sent().length]).toEqual(['cancelled', 0, 0])
})

test.each([
  { lacks: "the carrier's summaries", breaks: () => eldSummaryObj.days.splice(0) },
  {
    lacks: 'a log that can be read',
    // Stands for a database that refuses to be read, which must not end in a file with an empty
    // log.
    breaks: () => vi.spyOn(db, 'tryRead').mockResolvedValue(refused('failed')),
  },
  { lacks: 'space on the phone', breaks: fillPhone },
])('without $lacks, nothing seems sent', async ({ breaks }) => {
  // The day is opened before anything is broken, as the setup itself needs a working phone.
  const { hands, sent } = await day()
  breaks()
  const delivery = await hands({})
  vi.restoreAllMocks()
  expect([delivery, await waiting(), sent().length]).toEqual(['failed', 0, 0])
})

test.each([
  { with: 'a drive', platform: 'Android' as const, plugged: true, ends: 'on the drive', files: 1 },
  { with: 'no drive', platform: 'Android' as const, plugged: false, ends: 'told', files: 0 },
  { with: 'an iPhone', platform: 'iPhone' as const, plugged: true, ends: 'told', files: 0 },
])('with $with, the file for a USB drive is $ends', async ({ platform, plugged, ends, files }) => {
  const { hands, phone, onPhone } = await day()
  const details = await phone.device.details()
  phone.device.details = async () => ({ ...details, platform })
  const drive = phone.usbDrive as SimulatedUsbDrive
  drive.plugged = plugged
  expect(await hands({ saveToUSBDrive: true })).toBe(ends)
  // The file stays in the phone's storage even if the drive fails, and nothing is queued for the
  // server on this way.
  expect([Object.keys(drive.files).length, await waiting(), (await onPhone()).length]).toEqual([files, 0, 1])
  expect(phone.dialogs.open.map(({ title }) => title)).toEqual(ends === 'told' ? ['ELD TRANSFER'] : [])
})

// Days more than 14 back give undefined without a file being made.
test.each([
  { back: 3, isHeld: true },
  { back: 15, isHeld: false },
])('the file of the day $back days ago', async ({ back, isHeld }) => {
  const { time } = await day()
  const logDate = dayDelta(todayMidnight(), -back)
  const file = generateEldFileOneDay(logDate)
  // Longer than the 15 seconds after which the request gives up, so the promise is settled in any
  // case.
  await time.passes(20 * SECOND)
  expect(await file).toEqual(
    isHeld ? expect.objectContaining({ logDate, outFile: expect.stringMatching(/txt$/) }) : undefined,
  )
})

test('the co-driver keeps his letters, and yesterday’s isn’t today’s', async () => {
  const { time } = await simulatedDay({ who: 'Renee' })
  const marcus = referenceLists.driverList.find(({ DR }) => DR === 'Marcus Webb')!
  // The accents must come out as plain letters, not as gaps or underscores.
  marcus.DR = 'Zoë Müller'
  const names = async () => {
    const loading = load({ firstDay: dayDelta(todayMidnight(), -7), lastDay: todayMidnight() })
    await time.passes(SECOND)
    const data = await loading
    return [data?.coDriver.name, data?.people.get(marcus.ID)]
  }
  expect(await names()).toEqual(['Zoe Muller', 'Zoe Muller'])
  // With today's summary gone, yesterday's must not supply the co-driver. His name is still known
  // among the people.
  eldSummaryObj.days.shift()
  expect(await names()).toEqual(['', 'Zoe Muller'])
})
