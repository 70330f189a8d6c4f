/*
 * Checks who may switch on yard moves and personal use, with a simulated carrier and phone. Each
 * test starts `saveSpecialMoves` on switches in `lte`, plays the answers of the official or the
 * carrier where a question is due, and awaits the result. It is judged by the stored settings, the
 * event log and the switches themselves, which must agree.
 */
import { beforeEach, expect, test } from 'vitest'
import { openCarrier } from '../../../../sim/carrier/carrier.ts'
import { driverPhone, signIn } from '../../../../sim/carrier/driverPhone.ts'
import type { SimulatedPhone } from '../../../../sim/phone/simulatedPhone.ts'
import { db } from '../../../config/db.ts'
import { configNumber, storeSettings } from '../../../config/settings.ts'
import { pageStack, popPage } from '../../../core/screen/pages/pageStack.ts'
import { modalButton, prompt } from '../../../core/screen/prompts/prompt.ts'
import type { Signature } from '../../../core/screen/signature.ts'
import { phone } from '../../../platform/phone.ts'
import { lte } from '../../../records/carrier/lte.ts'
import { saveSpecialMoves } from './specialMoves.ts'

const ON_RECORD = 'cache/tempfiles/safteyofficial.png'
const PICTURE = 'data:image/png;base64,AQID'

// The switches are on while the stored settings are 0, so both moves count as newly allowed and
// need a signature.
beforeEach(async () => {
  const carrier = openCarrier()
  await driverPhone(carrier)
  signIn(carrier.driver('Marcus'))
  await storeSettings({ ALLOW_YARD: 0, ALLOW_PERSONAL: 0 })
  Object.assign(lte, { allowYard: true, allowPersonal: true })
})

async function answer(question: RegExp, label: string): Promise<void> {
  // The question appears some time after the saving has begun, so it is polled for.
  await expect.poll(() => prompt.shown?.modalMsg).toMatch(question)
  // `modalButton` counts from 1 and `indexOf` from 0: the first button is 0 + 1 = 1.
  modalButton(prompt.shown!.buttons.indexOf(label) + 1)
}

/** The official signs, or leaves the page without signing. */
async function sign(dataURL?: string): Promise<void> {
  await expect.poll(() => pageStack.pages.at(-1)?.name).toBe('signature')
  // The callback is taken from the page before `popPage` removes it from the stack. Calling it
  // with undefined stands for leaving without a signature.
  const signed = pageStack.pages.at(-1)!.options.signed as (signature?: Signature) => void
  await popPage()
  signed(dataURL ? { dataURL, filePath: ON_RECORD, sigJobContact: '' } : undefined)
}

const events = () => db.read<{ msg: string; extramsg: string }>('SELECT msg, extramsg FROM eventlog')
const allowed = () => [configNumber('ALLOW_YARD'), configNumber('ALLOW_PERSONAL')]

test('the official signs once for both moves', async () => {
  const saving = saveSpecialMoves()
  await answer(/^According to 49 CFR/, 'Yes')
  await sign(PICTURE)
  expect(await saving).toBe(true)
  expect(allowed()).toEqual([1, 1])
  // One signature serves both moves, but each gets an event of its own with the same picture.
  expect(await events()).toEqual([
    { msg: 'Allow Yard Moves by a supervisory motor carrier official', extramsg: PICTURE },
    {
      msg: 'Allow Authorized Personal Use of CMV by a supervisory motor carrier official',
      extramsg: PICTURE,
    },
  ])
})

async function carrierRefuses(): Promise<void> {
  const { dialogs } = phone as SimulatedPhone
  // This refusal is a dialog of the phone, not the prompt that `answer` reads.
  await expect.poll(() => dialogs.open).toMatchObject([{ title: 'NOT ALLOWED' }])
  dialogs.answer('Ok')
}

test.each<[string, () => Promise<void>]>([
  ['he is no official', () => answer(/^According/, 'No')],
  ['the carrier sets the rules', carrierRefuses],
  [
    'he doesn’t sign',
    async () => {
      await answer(/^According/, 'Yes')
      await sign()
    },
  ],
])('the moves stay forbidden when %s', async (_, act) => {
  // Only the case that plays `carrierRefuses` runs under a carrier that sets the rules itself. The
  // others get as far as the official's question.
  await storeSettings({ RULES_COMPANY_SET: act === carrierRefuses ? 'true' : 'false' })
  const saving = saveSpecialMoves()
  await act()
  expect(await saving).toBe(false)
  // The switches go back to the stored values too, so that the page doesn't show a move that isn't
  // allowed.
  expect([...allowed(), lte.allowYard, lte.allowPersonal]).toEqual([0, 0, false, false])
  expect(await events()).toEqual([])
})

test('the signature on record serves again, until it is removed', async () => {
  await phone.files.write(ON_RECORD, new Uint8Array([1, 2, 3]))
  // Leaves the yard move as the only new one, so a single event is expected.
  lte.allowPersonal = false
  const saving = saveSpecialMoves()
  await answer(/on record/, 'Yes')
  expect(await saving).toBe(true)
  // The event carries the picture from the file, though nobody has signed in this test.
  expect(await events()).toMatchObject([{ extramsg: PICTURE }])

  lte.allowPersonal = true
  const removing = saveSpecialMoves()
  await answer(/on record/, 'Remove')
  expect(await removing).toBe(false)
  // The refused saving has set the switch back to the stored 0, so it is switched on again to
  // bring up another question.
  lte.allowPersonal = true
  const asking = saveSpecialMoves()
  // The rule is quoted again instead of the signature on record, which shows that Remove has
  // deleted it.
  await answer(/^According/, 'No')
  await asking
})

test('nobody is asked for a move that was allowed, or is switched off', async () => {
  // The yard move is on but already stored as 1, and personal use is off. Neither is newly
  // allowed, so saving returns true at once.
  await storeSettings({ ALLOW_YARD: 1, ALLOW_PERSONAL: 1 })
  lte.allowPersonal = false
  expect(await saveSpecialMoves()).toBe(true)
  expect(prompt.shown).toBeUndefined()
})
