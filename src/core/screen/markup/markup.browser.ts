import { expect, test } from '@playwright/test'
import { openPhone } from '../../../../tests/app.ts'

const SHOWN = {
  'One<br>two<br/>three': 'One<br>two<br>three',
  '&nbsp;&nbsp;<b>70 hours</b> in 8 days': '&nbsp;&nbsp;<b>70 hours</b> in 8 days',
  'Smith & Sons <Dallas>': 'Smith &amp; Sons &lt;Dallas&gt;',
  'Dale <dale@carrier.example> 5 < 7': 'Dale &lt;dale@carrier.example&gt; 5 &lt; 7',
  '<img src=x onerror=alert(1)>': '<img>',
  '<b onclick="x()">hit</b><script>x()</script>': '<b>hit</b>',
  '<a href="javascript:x()">here</a><o:p></o:p>': '<a>here</a>',
  '&lt;b&gt; and &#60;script>': '&lt;b&gt; and &lt;script&gt;',
  ['x'.repeat(1e7)]: expect.stringMatching(/^x{1,50000} \. \. \.$/),
}

test('markup keeps its form, a name in brackets stays, nothing runs, and no text is endless', async ({
  page,
}) => {
  await openPhone(page)
  const shown = await page.evaluate(async (texts) => {
    const { richText } = await import('/src/core/screen/markup/markup.ts' as string)
    return texts.map((text) => {
      const place = document.createElement('p')
      place.append(richText(text))
      return place.innerHTML
    })
  }, Object.keys(SHOWN))
  expect(shown).toEqual(Object.values(SHOWN))
})
