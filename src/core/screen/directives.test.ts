import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ObjectDirective } from 'vue'
import { type Press, vOnLongPress } from './directives.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  { fingers: 1, held: 1_000, heard: ['released'] },
  { fingers: 1, held: 2_000, heard: ['held', 'released'] },
  { fingers: 2, held: 1_000, heard: ['released'] },
])('a touch of $fingers fingers for $held ms', ({ fingers, held, heard }) => {
  const news: string[] = []
  const press: Press = { held: () => news.push('held'), released: () => news.push('released') }
  const element = Object.assign(new EventTarget(), { style: {} }) as HTMLElement
  const { mounted } = vOnLongPress as ObjectDirective
  mounted?.(element, { value: press } as never, null as never, null)

  for (let finger = 0; finger < fingers; finger++) element.dispatchEvent(new Event('pointerdown'))
  vi.advanceTimersByTime(held)
  element.dispatchEvent(new Event('pointerup'))
  vi.advanceTimersByTime(10_000)
  expect(news).toEqual(heard)
})
