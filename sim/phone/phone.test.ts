/*
 * Checks the simulated phone through the functions that the app calls, while the test plays the
 * driver, the server or the device. It covers files, dialogs, requests, databases and serial
 * Bluetooth. Most of it depends on order: a dialog is steered before its answer is awaited, and
 * the clock is stepped while a request is under way.
 */
import { beforeEach, expect, test } from 'vitest'
import { FILE_CASES } from '../../src/platform/testing/files.cases.ts'
import { steppedTime } from '../time.ts'
import { scriptedFarEnd } from './line.ts'
import { type SimulatedPhone, simulatedPhone } from './simulatedPhone.ts'

let phone: SimulatedPhone

// A new phone for each test, so the Bluetooth devices that one test puts in range aren't there in
// the next.
beforeEach(() => {
  phone = simulatedPhone()
})

test.each(FILE_CASES)('files: $does', async ({ run, gives }) => {
  expect(await run(phone.files)).toEqual(gives)
})

test('a dialog waits for the driver, answers once, and an answer given before waits for the dialog', async () => {
  const asked = phone.dialogs.confirm('Log out?', 'LOG OUT', ['Yes', 'No'])
  expect(phone.dialogs.open).toMatchObject([{ message: 'Log out?', choices: ['Yes', 'No'] }])
  // An answer that the open dialog doesn't offer throws and leaves the dialog open, so the next
  // line can still answer it.
  expect(() => phone.dialogs.answer('Maybe')).toThrow('Maybe')
  phone.dialogs.answer('No')
  // Closing after the answer must not change it: choices count from one, so 'No' out of 'Yes' and
  // 'No' remains 2.
  asked.close()
  expect(await asked.answer).toBe(2)
  expect(phone.dialogs.open).toEqual([])

  // No dialog is open now, so the answer is kept for the next one. It names the item's text, and
  // the app gets the item's value, 'TX1'.
  phone.dialogs.answer('Laredo')
  const items = [{ text: 'Laredo', value: 'TX1' }]
  const picked = phone.dialogs.pick({ title: 'Town', items })
  expect(await picked.answer).toBe('TX1')
})

test('a server is asked over the network there is, and its silence ends with the time-out', async () => {
  const time = steppedTime()
  // The promise for '/slow' never settles, so only the time-out can end that request.
  phone.http.server = (url, body) =>
    url.endsWith('/slow') ? new Promise(() => undefined) : JSON.stringify(body)
  expect(await phone.http.postJson('https://a/echo', { FUNC: 1 }, {}, 1000)).toMatchObject({
    value: '{"FUNC":1}',
  })

  // Not awaited until the clock has been stepped, or the test would wait for a time-out that can't
  // come.
  const asked = phone.http.get('https://a/slow', 1000)
  await time.passes(1000)
  expect(await asked).toMatchObject({ ok: false, why: 'time-out' })

  phone.network.switchTo('none')
  expect(await phone.http.get('https://a/echo', 1000)).toMatchObject({ ok: false, why: 'no answer' })
})

test('the database is there again after the app has started anew', async () => {
  // The second round opens the same database again and must find the row of the first: one row,
  // then two.
  for (const count of [1, 2]) {
    const opened = await phone.databases.open('log')
    if (!opened.ok) throw new Error(opened.why)
    // The three are asked for together, without waiting between them, so the count is right only
    // if they run in the order given.
    const [, , read] = await Promise.all([
      opened.value.transact([{ sql: 'CREATE TABLE IF NOT EXISTS start (at)' }]),
      opened.value.transact([{ sql: 'INSERT INTO start VALUES (?)', values: [count] }]),
      opened.value.transact([{ sql: 'SELECT * FROM start' }]),
    ])
    expect(read).toMatchObject({ ok: true, value: [{ rows: { length: count } }] })
  }
})

test('a device is heard line by line however its bytes come, and its loss is told', async () => {
  const device = scriptedFarEnd()
  phone.bluetoothSerial.devices = [{ address: '00:1B', name: 'Printer', paired: true, farEnd: device.farEnd }]
  const heard: string[] = []
  phone.bluetoothSerial.onLine('\r', (line) => heard.push(line))
  await phone.bluetoothSerial.connect('00:1B', () => heard.push('lost'))
  await phone.bluetoothSerial.write('ATZ\r')
  device.say('ELM 1')
  // Completes the half line 'ELM 1' and brings a whole one. The '>' has no '\r' after it, so it is
  // missing from the lines expected below.
  device.say('.5\rOK\r>')
  device.hangUp()
  expect(device.heard).toEqual(['ATZ\r'])
  expect(heard).toEqual(['ELM 1.5', 'OK', 'lost'])
  expect(await phone.bluetoothSerial.write('ATI\r')).toMatchObject({ ok: false })
})
