import { inflateRawSync } from 'node:zlib'
import { pack } from '../../carrier/envelope.ts'
import type { Answer } from '../../carrier/trouble.ts'
import type { Random } from '../../random.ts'

const nested = (depth: number): unknown => (depth === 0 ? 1 : [nested(depth - 1)])

/** Values that no honest server sends. */
const POISON: unknown[] = [
  ...[null, true, '', ' ', [], {}, [null], nested(200), { length: 1e9 }],
  ...[-1, 1e21, 1e308, 0.5, -8.64e15, '1e999', 'NaN', '0x10', '12abc'],
  ...["'; DROP TABLE elog; --", "x' OR '1'='1", '"}]', '\u0000\uFFFF\uD800', 'x'.repeat(20_000)],
  ...[
    '<img src=x onerror="alert(1)">',
    'javascript:alert(1)',
    '../../../storage/elogs',
    '/etc/passwd',
    '%2e%2e%2f',
  ],
  JSON.parse('{"__proto__":{"isPoisoned":true},"constructor":{"prototype":{"isPoisoned":true}}}'),
]

type Slot = { holder: Record<string, unknown>; name: string }

function slotsOf(value: unknown): Slot[] {
  if (typeof value !== 'object' || value === null) return []
  const holder = value as Record<string, unknown>
  return Object.keys(holder).flatMap((name) => [{ holder, name }, ...slotsOf(holder[name])])
}

/**
 * A copy in which some values are missing, and others are replaced by such values. The top fields that `kept` names stay.
 */
export function spoiled<Value extends object>(value: Value, random: Random, kept: string[] = []): Value {
  const copy = structuredClone(value)
  for (let left = 1 + random.below(5); left > 0; left--) {
    const slots = slotsOf(copy).filter(({ holder, name }) => holder !== copy || !kept.includes(name))
    if (slots.length === 0) break
    const { holder, name } = random.oneOf(slots)
    if (random.chance(20)) delete holder[name]
    else holder[name] = structuredClone(random.oneOf(POISON))
  }
  return copy
}

/** A text that was cut, or holds something that doesn't belong there. */
export function spoiledText(text: string, random: Random): string {
  const [from, to] = [random.below(text.length + 1), random.below(text.length + 1)].toSorted((a, b) => a - b)
  const poison = random.oneOf(POISON)
  const garbage = typeof poison === 'string' ? poison : (JSON.stringify(poison) ?? '')
  return random.oneOf([
    text.slice(0, from),
    text.slice(0, from) + garbage + text.slice(to),
    text + garbage,
    garbage,
  ])
}

/** The app reads no answer that lacks these two. */
const ENVELOPE = ['RESULT', 'KEYSTATUS']

/** What the carrier answers, as it comes from a server that has been taken over. */
export function spoiledAnswer(answer: Answer, compressed: boolean, random: Random): Answer {
  if (typeof answer !== 'string') return answer
  if (random.chance(10)) return spoiledText(answer, random)
  const json = compressed ? inflateRawSync(Buffer.from(answer, 'base64')).toString('utf8') : answer
  return pack(spoiled(JSON.parse(json), random, ENVELOPE), compressed)
}
