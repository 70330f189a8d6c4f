import { type Browser, expect, type Page, test } from '@playwright/test'
import { openPhone } from '../../../../tests/app.ts'

test.use({
  launchOptions: async ({ launchOptions }, use) =>
    use({ ...launchOptions, args: ['--enable-experimental-web-platform-features'] }),
})

const address = '09:09:09:09:09:09'
const longForm = '00000001-0000-1000-8000-00805f9b34fb'

/** An engine device on the browser's own emulated radio. Tells what the phone did to it. */
async function engineDevice(browser: Browser) {
  const radio = await browser.newBrowserCDPSession()
  const did: string[] = []
  radio.on('BluetoothEmulation.gattOperationReceived', ({ address, type }) => {
    did.push(type)
    return radio.send('BluetoothEmulation.simulateGATTOperationResponse', { address, type, code: 0 })
  })
  radio.on('BluetoothEmulation.characteristicOperationReceived', ({ characteristicId, type, data }) => {
    did.push(data ? `${type} ${atob(data)}` : type)
    return radio.send('BluetoothEmulation.simulateCharacteristicOperationResponse', {
      characteristicId,
      type,
      code: 0,
      data: type === 'read' ? btoa('ready') : undefined,
    })
  })
  await radio.send('BluetoothEmulation.enable', { state: 'powered-on', leSupported: true })
  await radio.send('BluetoothEmulation.simulatePreconnectedPeripheral', {
    address,
    name: 'Engine',
    manufacturerData: [],
    knownServiceUuids: [longForm],
  })
  return {
    did,
    async offersData() {
      const service = { address, serviceUuid: longForm }
      const { serviceId } = await radio.send('BluetoothEmulation.addService', service)
      const { characteristicId } = await radio.send('BluetoothEmulation.addCharacteristic', {
        serviceId,
        characteristicUuid: longForm,
        properties: { read: true, write: true, notify: true },
      })
      // The phone switches notifications on by writing to this descriptor.
      const descriptorUuid = '00002902-0000-1000-8000-00805f9b34fb'
      await radio.send('BluetoothEmulation.addDescriptor', { characteristicId, descriptorUuid })
    },
    goesAway: () => radio.send('BluetoothEmulation.simulateGATTDisconnection', { address }),
  }
}

/** The driver picks the first device in the browser's list. */
async function driverChooses(page: Page): Promise<void> {
  const browser = await page.context().newCDPSession(page)
  await browser.send('DeviceAccess.enable')
  browser.once('DeviceAccess.deviceRequestPrompted', ({ id, devices }) =>
    browser.send('DeviceAccess.selectPrompt', { id, deviceId: devices[0].id }),
  )
}

test('an engine device that the driver chose is written to, read and heard, and comes back by itself', async ({
  page,
  browser,
}) => {
  const device = await engineDevice(browser)
  await driverChooses(page)
  await openPhone(page)

  // A browser shows its list of devices only after a tap.
  await page.mouse.click(5, 5)
  const news = await page.evaluateHandle(async () => {
    const news: string[] = []
    const { id, name } = (await phone.bluetoothLe!.choose!({ names: ['Eng'], services: ['0001'] }))!
    news.push(name)
    await new Promise((connected) =>
      phone.bluetoothLe!.connectWhenNear(
        id,
        () => connected(news.push(id)),
        () => news.push('lost'),
      ),
    )
    return news
  })
  const [name, id] = await news.jsonValue()
  expect(name).toBe('Engine')

  await device.offersData()
  const read = await page.evaluate(async (id) => {
    const at = { service: '0001', characteristic: '0001' }
    const radio = phone.bluetoothLe!
    const heard = await radio.subscribe(id, at, () => undefined)
    await radio.write(id, at, new TextEncoder().encode('ENABLE,2'), 'answered')
    const read = await radio.read(id, at)
    if (heard.ok) heard.value()
    return read.ok && new TextDecoder().decode(read.value)
  }, id)
  expect(read).toBe('ready')

  await expect
    .poll(() => device.did.slice(2))
    .toEqual(['subscribe-to-notifications', 'write ENABLE,2', 'read', 'unsubscribe-from-notifications'])

  await device.goesAway()
  await expect.poll(() => news.jsonValue()).toEqual([name, id, 'lost', id])
})
