/*
 * Drives the log against a phone whose `append` collects text in `files`, or refuses it while
 * `isFull` is set. The log keeps its unwritten text, its queue of writes and its file number in
 * the module, so they outlast a test and are cleared before each one. Most tests log, wait for a
 * flush, and compare the lines without their time stamps.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { pending } from '../platform/pending.ts'
import { type Phone, phone, usePhone } from '../platform/phone.ts'
import { done, refused, type Tried } from '../platform/tried.ts'
import {
  beginDiagnosticFile,
  deviceLog,
  deviceLogWishes,
  flushDeviceLog,
  openLogNumber,
} from './deviceLog.ts'
import { resetRecords } from './record.ts'
import { wait } from './time/timers.ts'

let files: Record<string, string>
let isFull: boolean

beforeEach(async () => {
  vi.spyOn(console, 'debug').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  files = {}
  isFull = false
  const append = async (path: string, text: string) => {
    if (isFull) return refused('unreadable')
    files[path.split('/').at(-1)!] = (files[path.split('/').at(-1)!] ?? '') + text
    return done(undefined)
  }
  usePhone({ files: { append } } as unknown as Phone)
  // Flushes what an earlier test left behind, which needs the new phone in place; the next line
  // then throws that text away.
  await beginDiagnosticFile(0)
  files = {}
  resetRecords()
})

/**
 * The stamp and its dash take 22 characters. A block begins with a line break, hence the empty
 * first entry in the expected lists.
 */
const texts = (file: string) => files[file]?.split('\n').map((line) => line.slice(22))

test('until the server asks, only what must always be there is kept', async () => {
  deviceLog('stopped')
  deviceLog('pairing file opened', 'always')
  deviceLogWishes.isLogOn = true
  deviceLog('moving')
  await flushDeviceLog()
  expect(texts('DiagnosticLive-0.txt')).toEqual(['', 'pairing file opened', 'moving'])
})

test('lines are written in blocks of 500 characters', async () => {
  deviceLogWishes.isLogOn = true
  // With line break and stamp this makes 23 + 476 = 499 characters, one short of a block.
  deviceLog('x'.repeat(476))
  // One turn is enough for a flush to reach `append`, so an early write would show up here.
  await Promise.resolve()
  expect(files).toEqual({})
  // Even an empty text adds 23 characters, which takes the block past 500.
  deviceLog('')
  await expect.poll(() => files['DiagnosticLive-0.txt']).toHaveLength(499 + 23)
})

test('a new file begins after the last line of the one before', async () => {
  deviceLog('old', 'always')
  const finished = beginDiagnosticFile(8)
  // Logged before the old block is written: the file's name is fixed at the flush, not at the
  // write.
  deviceLog('new', 'always')
  await finished
  expect(openLogNumber).toBe(8)
  expect(texts('DiagnosticLive-0.txt')).toEqual(['', 'old'])
  await flushDeviceLog()
  expect(texts('DiagnosticLive-8.txt')).toEqual(['', 'new'])
})

test('a block waits until the one before is written', async () => {
  const begun: string[] = []
  // Stays open until the test settles it, which holds the first write back.
  const first = pending<Tried<void, never>>()
  phone.files.append = (_file, block) => {
    begun.push(String(block).slice(23))
    return first.promise
  }
  deviceLog('first', 'always')
  void flushDeviceLog()
  deviceLog('second', 'always')
  const flushed = flushDeviceLog()
  // Gives the second block time to begin, if it didn't wait for the first.
  await wait(0)
  expect(begun).toEqual(['first'])

  first.settle(done(undefined))
  await flushed
  expect(begun).toEqual(['first', 'second'])
})

test('no secret reaches the file', async () => {
  deviceLog('Sent {"USERKEY":"k3y","FUNC":3}', 'always')
  await flushDeviceLog()
  expect(texts('DiagnosticLive-0.txt')).toEqual(['', 'Sent {"USERKEY":***,"FUNC":3}'])
})

test("a block that can't be written doesn't stop the next", async () => {
  isFull = true
  deviceLog('lost', 'always')
  await flushDeviceLog()
  isFull = false
  deviceLog('kept', 'always')
  await flushDeviceLog()
  expect(texts('DiagnosticLive-0.txt')).toEqual(['', 'kept'])
})
