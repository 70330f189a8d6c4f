import { expect, test } from 'vitest'
import { cutMarkup, harmlessMarkup } from './markup.ts'

test.each([
  ['One<br>two<br/>three', 'One<br>two<br>three'],
  ['&nbsp;&nbsp;<b>70 hours</b> in 8 days', '&nbsp;&nbsp;<b>70 hours</b> in 8 days'],
  ['Smith & Sons <Dallas>', 'Smith &amp; Sons &lt;Dallas&gt;'],
  ['<img src=x onerror=alert(1)>', '&lt;img src=x onerror=alert(1)&gt;'],
  ['<b onclick="x()">hit</b>', '&lt;b onclick=&quot;x()&quot;&gt;hit</b>'],
  ['Aujourd&#39;hui, d&eacute;p&#xF4;t', 'Aujourd&#39;hui, d&eacute;p&#xF4;t'],
  ['&lt;b&gt; and &#60;script>', '&lt;b&gt; and &#60;script&gt;'],
])('%s', (text, shown) => {
  expect(harmlessMarkup(text)).toBe(shown)
})

test('a text is cut behind so many tags, and never for its length', () => {
  const picture = `<img src="data:image/png;base64,${'A'.repeat(1e6)}">`
  expect(cutMarkup(picture)).toBe(picture)
  expect(cutMarkup('<b>'.repeat(1e6))).toBe(`${'<b>'.repeat(2000)} . . .`)
})
