import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ObjectDirective } from 'vue'
import { type Press, vOnLongPress } from './directives.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  { held: 1_000, heard: ['released'] },
  { held: 2_000, heard: ['held', 'released'] },
])('a touch of $held ms', ({ held, heard }) => {
  const news: string[] = []
  const press: Press = { held: () => news.push('held'), released: () => news.push('released') }
  const element = new EventTarget() as HTMLElement
  const { mounted } = vOnLongPress as ObjectDirective
  mounted?.(element, { value: press } as never, null as never, null)

  element.dispatchEvent(new Event('pointerdown'))
  vi.advanceTimersByTime(held)
  element.dispatchEvent(new Event('pointerup'))
  vi.advanceTimersByTime(10_000)
  expect(news).toEqual(heard)
})
