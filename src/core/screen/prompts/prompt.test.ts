/*
 * Plays through how questions from a tap and raised ones take turns in the single place on the
 * screen. No reset runs between the tests: a tapped prompt left open is answered with 0 by the
 * next `ask`, but a raised one would come back later, so the tests that raise prompts also finish
 * them.
 */
import { expect, test } from 'vitest'
import { ref } from 'vue'
import { keepPromptsWhile, modalButton, modalShowMessage, prompt, raisePrompt, showLess } from './prompt.ts'

const ask = (title: string, ...buttons: string[]) => modalShowMessage({ title, buttons })
const title = () => prompt.shown?.modalTitle

test('the answer brings the pressed button and what the driver typed', async () => {
  const answer = modalShowMessage({
    title: 'Where are you?',
    buttons: ['Save', 'Back'],
    inputFld1: { inputLabel: 'City', inputFld: 'Amarilo' },
    inputFld2: { inputLabel: 'State', inputFld: 'TX' },
  })
  // Stands in for typing: the answer is read from the prompt's own fields at the press, not from
  // the options.
  prompt.shown!.fields[0].inputFld = 'Amarillo'
  modalButton(1)

  expect(await answer).toEqual({ button: 1, inputFld1: 'Amarillo', inputFld2: 'TX' })
  expect(prompt.shown).toBeUndefined()
})

test('a second prompt answers the first with 0', async () => {
  const first = ask('First', 'OK')
  const second = ask('Second', 'OK')
  expect((await first).button).toBe(0)

  modalButton(1)
  expect((await second).button).toBe(1)
})

test('whoever hears an answer can ask again, with a picture', async () => {
  const image = { url: 'data:image/png;base64,AA==', caption: 'Signature' }
  const first = ask('First', 'Next')
  modalButton(1)
  await first
  void modalShowMessage({ title: 'Second', buttons: ['OK'], image })
  expect(prompt.shown).toMatchObject({ modalTitle: 'Second', image })
})

test('a second message that was folded away shows unfolded in the next prompt', () => {
  void ask('Zone', 'OK')
  showLess(true)
  expect(prompt.shown).toMatchObject({ hideModalMsg2: true })

  void ask('Next', 'OK')
  expect(prompt.shown).toMatchObject({ hideModalMsg2: false })
})

const raise = (title: string) => raisePrompt({ title, buttons: ['Yes', 'No'] })

test('what the app asks by itself waits for the open question, and gives way to the next without being answered', async () => {
  const own = ask('Own', 'OK')
  const [first, second] = [raise('First'), raise('Second')]
  expect(title()).toBe('Own')
  modalButton(1)
  expect((await own).button).toBe(1)
  expect(title()).toBe('First')

  // "First" goes back to the head of the queue, before "Second". The three presses therefore reach
  // "Own again", "First" and "Second" in this order, which gives "First" a 2 and "Second" a 1.
  void ask('Own again', 'OK')
  for (const button of [1, 2, 1]) modalButton(button)
  expect([(await first.answer).button, (await second.answer).button]).toEqual([2, 1])
  expect(title()).toBeUndefined()
})

test('a raised prompt rewrites and withdraws only itself', async () => {
  const [shown, waiting, last] = [raise('Shown'), raise('Waiting'), raise('Last')]
  // "Last" is still waiting, so its text must turn up only once it is shown.
  last.setMsg2('9 seconds')
  waiting.withdraw()
  expect(prompt.shown).toMatchObject({ modalTitle: 'Shown', modalMsg2: '' })
  shown.withdraw()
  // The repeated call must neither change the answer nor take away "Last", which has moved up
  // meanwhile.
  shown.withdraw()
  expect(prompt.shown).toMatchObject({ modalTitle: 'Last', modalMsg2: '9 seconds' })
  expect([(await shown.answer).button, (await waiting.answer).button]).toEqual([0, 0])
  last.withdraw()
})

test('while somebody else has the phone, he sees only what he has asked for himself', async () => {
  const holder = ref('driver')
  // This rule stays registered for the rest of the file; it holds nothing back once `holder` is
  // the driver again.
  keepPromptsWhile(() => holder.value === 'officer', { but: 'forAnyone' })
  const asked = raisePrompt({ title: 'Still driving?', buttons: ['Yes', 'No'] })
  // The watcher runs synchronously, so the open question is already back in the queue when the
  // next one is raised.
  holder.value = 'officer'
  raisePrompt({ title: 'On duty?', buttons: ['Yes', 'No'] })
  expect(title()).toBeUndefined()

  raisePrompt({ title: 'Sending', buttons: ['Cancel'], forAnyone: true })
  expect(title()).toBe('Sending')
  modalButton(1)
  expect(title()).toBeUndefined()

  holder.value = 'driver'
  // It was put back at the head of the queue, so it comes before "On duty?", which was raised
  // later.
  expect(title()).toBe('Still driving?')
  modalButton(2)
  expect([(await asked.answer).button, title()]).toEqual([2, 'On duty?'])
  modalButton(1)
})
