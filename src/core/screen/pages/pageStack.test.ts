import { beforeEach, expect, test } from 'vitest'
import { pending } from '../../../platform/pending.ts'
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
  registerPages({ log: () => code.promise })
  await pushPage('home')
  void pushPage('log')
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
  await pushPage('home')
  await pushPage('nowhere')
  await resetToPages('home', 'log')
  expect(open()).toEqual(['home', 'log'])
  expect(steps).toEqual(['push home', '2 pages'])
})
