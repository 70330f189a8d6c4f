import { expect, test, vi } from 'vitest'
import { simulatedPhone } from '../../../../sim/phone/simulatedPhone.ts'
import { usePhone } from '../../../platform/phone.ts'
import { goToMessageLink } from './messageLink.ts'

test.each([
  { address: 'https://carrier.example/dock?n=4', went: ['https://carrier.example/dock?n=4'] },
  { address: 'mailto:office@carrier.example', went: ['mailto:office@carrier.example'] },
  { address: 'tel:+1-417-555-0142', went: ['tel:+1-417-555-0142'] },
  { address: 'javascript:alert(1)', went: [] },
  { address: 'file:///storage/log.db', went: [] },
  { address: 'page.html', went: [] },
])('a link to $address leads to $went', ({ address, went }) => {
  const phone = simulatedPhone()
  usePhone(phone)
  goToMessageLink(address)
  expect(phone.browser.went).toEqual(went)
})

test("a window over the app closes when the carrier's page says that it is done", () => {
  const phone = simulatedPhone()
  const close = vi.fn()
  let load = (_: string): void => undefined
  const openInside: typeof phone.browser.openInside = (_, loaded) => {
    load = loaded
    return { close, closed: Promise.resolve() }
  }
  usePhone({ ...phone, browser: { ...phone.browser, openInside } })

  goToMessageLink('https://carrier.example/form', '_blank')
  load('https://carrier.example/next')
  expect(close).not.toHaveBeenCalled()
  load('https://carrier.example/closebrowser.php?done=1')
  expect(close).toHaveBeenCalled()
})
