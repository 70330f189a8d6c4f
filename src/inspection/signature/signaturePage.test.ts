/*
 * Tests how the signature page saves, fails, is left and is asked for twice, each time on a new
 * simulated day. `opens` asks for a signature as a caller would, then runs the page's logic with
 * the `signed` callback taken from the page stack. What the page hands over thus comes back
 * through the promise and lands in `answers`.
 */
import { beforeEach, expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { db } from '../../config/db.ts'
import { pageStack, topPage } from '../../core/screen/pages/pageStack.ts'
import { askForSignature, type Signature, type SignatureOptions } from '../../core/screen/signature.ts'
import { OFFICIALS_SIGNATURE } from '../../core/screen/tempFiles.ts'
import { openSignaturePage } from './signaturePage.ts'

/**
 * The page decodes only what follows the comma, so that part has to be valid base64.
 */
const INK = `data:image/png;base64,${btoa('ink')}`

let day: Awaited<ReturnType<typeof simulatedDay>>
beforeEach(async () => {
  day = await simulatedDay()
})

async function opens(options: SignatureOptions = {}) {
  // Empty while the promise is open; `[undefined]` once the page was left without a signature.
  const answers: (Signature | undefined)[] = []
  void askForSignature(options).then((signature) => answers.push(signature))
  // The page must be on the stack before its options are read.
  await day.time.settled()
  const { signed } = pageStack.pages.at(-1)!.options as { signed: (signature?: Signature) => void }
  return { ...openSignaturePage(options, signed), answers }
}

const filesOf = async () => {
  const found = await day.phone.files.list('cache/tempfiles')
  return found.ok ? found.value.map(({ name }) => name).sort() : []
}

test('two taps on Save store one signature and close one page', async () => {
  const { saveSignature, answers } = await opens({ sigJobContact: 'Dale Hutchins', elogSignature: true })
  // The second call starts while the first is still writing, and returns at once because
  // `savePressed` is already set.
  await Promise.all([saveSignature(INK), saveSignature(INK)])
  await day.time.settled()
  const name = `${Date.now()}.png`
  expect(answers).toEqual([
    { dataURL: INK, filePath: `cache/tempfiles/${name}`, sigJobContact: 'Dale Hutchins' },
  ])
  expect([await filesOf(), topPage()]).toEqual([[name, 'lastsig.png'], 'home'])
})

test('a phone that is full keeps the drawing on the page, and another try counts', async () => {
  const { page, saveSignature, answers } = await opens()
  day.phone.files.trouble = 'full'
  await saveSignature(INK)
  // The refusal leaves the page open and releases `savePressed`, without which the next try would
  // do nothing.
  expect([page.isRefused, topPage(), answers]).toEqual([true, 'signature', []])

  day.phone.files.trouble = undefined
  await saveSignature(INK)
  await day.time.settled()
  expect([topPage(), answers.length]).toEqual(['home', 1])
})

test("the official's signature takes its old place, and neither his nor a customer's is the driver's last one", async () => {
  const official: SignatureOptions = { elogSignature: true, storedAs: OFFICIALS_SIGNATURE }
  // The first wish writes to its own file, the second writes none, and the third gets a file named
  // by the time but lacks `elogSignature`. So `lastsig.png` must not appear.
  for (const wish of [official, { elogSignature: true, doNotSave: true }, { checkNumber: '4471' }]) {
    await (await opens(wish)).saveSignature(INK)
    await day.time.settled()
  }
  expect(await filesOf()).toEqual([`${Date.now()}.png`, 'safteyofficial.png'])
})

test('who leaves without signing is asked, and it is noted', async () => {
  const { cancelSignature, answers } = await opens()
  day.phone.dialogs.answer('Keep')
  await cancelSignature()
  expect(topPage()).toBe('signature')

  day.phone.dialogs.answer('Discard')
  await cancelSignature()
  await day.time.settled()
  expect([topPage(), answers]).toEqual(['home', [undefined]])
  expect(await db.read("SELECT 1 FROM eventlog WHERE msg = 'Driver cancelled signature'")).toHaveLength(1)
})

test('who is asked twice signs once, and nobody waits for the second answer', async () => {
  const { saveSignature, answers } = await opens()
  // The second request is answered at once with nothing, while the first still waits for its page.
  expect(await askForSignature()).toBeUndefined()
  await saveSignature(INK)
  await day.time.settled()
  expect([topPage(), answers.length]).toEqual(['home', 1])
})
