/*
 * Checks in a browser page that the phone's Bluetooth and USB serial links carry bytes and recover
 * from a loss. The page gets a made-up port before its own scripts run, and the tests reach that
 * port through a global to break the connection. Each test gathers answers, results and events in
 * one list, so the final comparison also checks their order.
 */
import { expect, test } from '@playwright/test'
import { openPhone } from '../../../../tests/app.ts'

/**
 * Replaces the browser's serial ports, which can't be emulated, by one adapter. It is paired when the driver has picked it, and answers each
 * command in pieces.
 */
function giveAdapter(): void {
  // The class stands inside the function because Playwright sends only the function's own text to
  // the page.
  class Port extends EventTarget {
    readable?: ReadableStream<Uint8Array>
    writable?: WritableStream<Uint8Array>
    private out?: ReadableStreamDefaultController<Uint8Array>
    getInfo = () => ({ bluetoothServiceClassId: '00001101-0000-1000-8000-00805f9b34fb' })
    private begin(out: ReadableStreamDefaultController<Uint8Array>) {
      this.out = out
    }
    async open() {
      // Refuses a second opening as a real port does, so connecting again succeeds only if the
      // code under test has closed the port.
      if (this.readable) throw new DOMException('The port is already open.', 'InvalidStateError')
      this.readable = new ReadableStream({ start: (out) => this.begin(out) })
      this.writable = new WritableStream({
        write: (bytes) => {
          // Echoes the command before the answer: 'ATI\r' comes back as 'ATI\rOK\r\r>'.
          const answer = `${new TextDecoder().decode(bytes)}OK\r\r>`
          // Cuts that into 'ATI', '\rOK' and '\r\r>', so lines must be joined across chunks. The s
          // flag lets the dot match a carriage return, which would otherwise be dropped.
          for (const piece of answer.match(/.{1,3}/gs)!) this.out!.enqueue(new TextEncoder().encode(piece))
        },
      })
    }
    async close() {
      // A real port can't be closed while a reader or writer holds its stream. This catches locks
      // that weren't released first.
      if (this.readable?.locked || this.writable?.locked) throw new TypeError('A stream is locked.')
      this.readable = this.writable = undefined
    }
    /**
     * Breaks the readable stream with an error, so that a pending read fails as it does when a
     * device goes away.
     */
    leavesRange = () => this.out!.error(new DOMException('The device has been lost.', 'NetworkError'))
  }
  const port = new Port()
  const paired: Port[] = []
  const serial = Object.assign(new EventTarget(), {
    getPorts: async () => paired,
    async requestPort() {
      paired.push(port)
      return port
    },
  })
  // The browser's own property has no setter, so a plain assignment wouldn't replace it.
  Object.defineProperty(navigator, 'serial', { value: serial })
  Object.assign(globalThis, { adapter: port })
}

test('a browser talks to an adapter over its serial port, and opens it again after a loss', async ({
  page,
}) => {
  await page.addInitScript(giveAdapter)
  await openPhone(page)
  const found = await page.evaluate(() => phone.bluetoothSerial!.discover())
  expect(found).toEqual([{ address: '1', name: 'Bluetooth 1', isChosen: true }])

  const heard = await page.evaluate(async () => {
    const link = phone.bluetoothSerial!
    const events: string[] = []
    const stop = link.onLine('\r', (line) => events.push(line))
    const answered = async (command: string) => {
      await link.write(`${command}\r`)
      await new Promise((done) => setTimeout(done, 50))
    }
    const lost = () => events.push('lost')
    await link.connect('1', lost)
    await answered('ATI')
    ;(globalThis as unknown as { adapter: { leavesRange(): void } }).adapter.leavesRange()
    // Gives the failed read time to release the locks, close the port and report the loss before
    // the next write.
    await new Promise((done) => setTimeout(done, 50))
    events.push(String((await link.write('gone\r')).ok))
    events.push(String((await link.connect('1', lost)).ok))
    await answered('ATZ')
    await link.disconnect()
    events.push(String((await link.connect('1', lost)).ok))
    stop()
    return events
  })
  // The '>' that ends an answer has no carriage return after it, so it waits and leads the next
  // line: '>ATZ'. 'lost' appears once, because the later disconnect was wanted.
  expect(heard).toEqual(['ATI', 'OK', '', 'lost', 'false', 'true', '>ATZ', 'OK', '', 'true'])
})

test('a browser hears a device on USB, and again after its plug was out', async ({ page }) => {
  await page.addInitScript(giveAdapter)
  await openPhone(page)
  const events = await page.evaluate(async () => {
    const { adapter } = globalThis as unknown as {
      adapter: EventTarget & { getInfo(): object; leavesRange(): void }
    }
    // Without a service class id the same port counts as a USB one.
    adapter.getInfo = () => ({})
    const port = phone.usbSerial!
    const seen: string[] = []
    const hear = (bytes: Uint8Array) => seen.push(new TextDecoder().decode(bytes))
    const settled = () => new Promise((done) => setTimeout(done, 50))
    const plug = (type: 'connect' | 'disconnect') => {
      // Sent from the serial object, the event would name that as its target. The property makes
      // it name the port, which the code under test looks at.
      const event = Object.defineProperty(new Event(type), 'target', { value: adapter })
      ;(navigator as unknown as { serial: EventTarget }).serial.dispatchEvent(event)
    }
    port.onPlugged((isPlugged) => seen.push(isPlugged ? 'in' : 'out'))
    // `open` never shows the browser's list of ports, not even just after a tap.
    seen.push(String((await port.open(115200, hear)).ok))
    seen.push(String(await port.choose!()))
    seen.push(String((await port.open(115200, hear)).ok))
    await port.write(new TextEncoder().encode('A'))
    await settled()
    adapter.leavesRange()
    plug('disconnect')
    await settled()
    plug('connect')
    seen.push(String((await port.open(115200, hear)).ok))
    await port.write(new TextEncoder().encode('B'))
    await settled()
    return seen
  })
  // The first 'false' is the opening before a port was picked. An answer to 'A' is 'AOK\r\r>',
  // heard in the two pieces 'AOK' and '\r\r>'.
  expect(events.join(' ')).toBe('false true true AOK \r\r> out in true BOK \r\r>')
})
