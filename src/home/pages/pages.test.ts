/*
 * Tests what the home page's side pages keep when the network fails. The driver's entries in the
 * carrier's form and the list of training videos must both outlast it, and a new form from the
 * carrier must replace old entries. The last table fixes which video addresses may play.
 */
import { expect, test } from 'vitest'
import { simulatedDay } from '../../../sim/day.ts'
import { configText, setConfigID, storeSettings } from '../../config/settings.ts'
import { openTrainingVideos, training, trustSrc } from './trainingVideos.ts'
import { openWebLinks } from './webLinks.ts'

/**
 * "Yard" comes without a type and must get 0. "Bay" brings its numbers as text and a property the
 * form doesn't know, which has to survive the round trip.
 */
const DEFINITION = JSON.stringify([
  { FieldName: 'Yard', FieldContent: '', PickList: 'North|South' },
  { FieldName: 'Bay', Type: '1', FieldContent: '12', Colour: 'blue' },
])

test('what the driver fills in waits without a network, and the carrier’s next word takes its place', async () => {
  const { phone, server, time } = await simulatedDay()
  await storeSettings({ WEB_LINKS_DEFINITION: DEFINITION })
  const { links, chooseFromPickList, keep } = openWebLinks()
  expect(links).toMatchObject([{ Type: 0 }, { Type: 1, FieldContent: 12 }])

  phone.dialogs.answer('South')
  await chooseFromPickList(links[0])
  server.goesAway()
  // `keep` stores the entries before it asks the server, so they are there although the request
  // fails.
  void keep()
  await time.passes(60_000)
  // Opened afresh, the form begins with the stored entries and not with the definition.
  const filled = openWebLinks().links
  expect(filled).toMatchObject([{ FieldContent: 'South' }, { FieldContent: 12, Colour: 'blue' }])

  server.comesBack()
  server.holdings.settings.WEB_LINKS_DEFINITION = [{ FieldName: 'Dock' }]
  void keep()
  await time.passes(60_000)
  // With the stored entries cleared, the form falls back to the new definition.
  expect(configText('WEB_LINKS_SETTINGS')).toBe('')
  expect(openWebLinks().links).toMatchObject([{ FieldName: 'Dock' }])
})

test('a list that is no list leaves the page empty', () => {
  setConfigID('WEB_LINKS_DEFINITION', '{"a":')
  expect(openWebLinks().links).toEqual([])
})

test('the training videos of before stay while there is no network', async () => {
  const { phone } = await simulatedDay()
  await openTrainingVideos()
  // A copy, so that the later comparison isn't of one array with itself.
  const known = [...training.trainingVideos]
  expect(known[0]).toMatchObject({ description: 'Your first day' })

  phone.network.switchTo('none')
  await openTrainingVideos()
  expect(training.trainingVideos).toEqual(known)
})

test.each([
  { address: 'https://videos.example/1.mp4', plays: true },
  { address: 'javascript:alert(1)', plays: false },
  { address: 'data:text/html,<script>', plays: false },
  { address: '/index.html', plays: false },
])('$address plays: $plays', ({ address, plays }) => {
  expect(trustSrc(address) !== undefined).toBe(plays)
})
