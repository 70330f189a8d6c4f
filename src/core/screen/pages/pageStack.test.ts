import { beforeEach, expect, test } from 'vitest'
import { simulatedPhone } from '../../../../sim/phone/simulatedPhone.ts'
import { pending } from '../../../platform/pending.ts'
import { usePhone } from '../../../platform/phone.ts'
import { resetRecords } from '../../record.ts'
import { pageStack, popPage, pushPage, registerPages, resetToPages, showPagesWith } from './pageStack.ts'

const steps: string[] = []

beforeEach(() => {
  resetRecords()
  steps.length = 0
  registerPages({ home: async () => ({ default: { name: 'home' } }) })
  showPagesWith({
    push: async (load) => steps.push(`push ${(await load()).default.name}`),
    pop: async () => steps.push('pop'),
    setPages: async (pages) => steps.push(`${pages.length} pages`),
  })
})

const open = () => pageStack.pages.map(({ name }) => name)

test('a page that is closed before it has come in goes all the same', async () => {
  const code = pending<{ default: { name: string } }>()
  registerPages({ elogedit: () => code.promise })
  await pushPage('home')
  void pushPage('elogedit')
  const closed = popPage()
  expect(open()).toEqual(['home'])

  code.settle({ default: { name: 'log' } })
  await closed
  expect(steps).toEqual(['push home', 'push log', 'pop'])
})

test('a second tap opens nothing more, and the lowest page stays', async () => {
  await Promise.all([pushPage('home'), pushPage('home')])
  await popPage()
  expect(steps).toEqual(['push home'])
})

test('a reset leaves its own pages and no others', async () => {
  registerPages({ about: async () => ({ default: { name: 'about' } }) })
  await pushPage('home')
  await pushPage('about')
  await resetToPages('home', 'login')
  expect(open()).toEqual(['home', 'login'])
  expect(steps).toEqual(['push home', 'push about', '2 pages'])
})

test('a page that does not load leaves the driver where he was, and he is told', async () => {
  const phone = simulatedPhone()
  usePhone(phone)
  const isHere = { about: false }
  registerPages({
    about: async () => {
      if (!isHere.about) throw new TypeError('Failed to fetch')
      return { default: { name: 'about' } }
    },
  })
  await pushPage('home')
  await pushPage('about')
  expect([open(), phone.dialogs.open.map(({ title }) => title)]).toEqual([
    ['home'],
    ['This page did not load'],
  ])

  // The driver goes back before the page has failed to load: the home page stays.
  void pushPage('about')
  await popPage()
  expect([open(), phone.dialogs.open.length]).toEqual([['home'], 1])

  isHere.about = true
  await pushPage('about')
  expect(steps).toEqual(['push home', 'push about'])
})
