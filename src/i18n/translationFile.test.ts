import { expect, test } from 'vitest'
import { parseTranslations } from './translationFile.ts'

const lines = (...all: string[]) => all.join('\r')

test.each([
  {
    file: 'languages in an order of its own',
    text: lines('Language|English|Punjabi', 'DutyOn|On duty|ਡਿਊਟੀ', ''),
    texts: { English: { DutyOn: 'On duty' }, Punjabi: { DutyOn: 'ਡਿਊਟੀ' } },
  },
  {
    file: 'lines that end in CR and LF',
    text: lines('Language|Spanish', '\nToday|Hoy', '\nMap|Mapa', '\n'),
    texts: { Spanish: { Today: 'Hoy', Map: 'Mapa' } },
  },
  {
    file: 'an empty field, one too many, and a key that comes twice',
    text: lines('Language|Spanish|French', 'Today|Hoy|', 'Map|Mapa|Carte|Karte', 'Today||Le jour', 'none'),
    texts: { Spanish: { Map: 'Mapa' }, French: { Today: 'Le jour', Map: 'Carte' } },
  },
  { file: 'an error page', text: '<html>Not found|</html>', texts: undefined },
  { file: 'nothing', text: '', texts: undefined },
])('a translation file with $file', ({ text, texts }) => {
  expect(parseTranslations(text)).toEqual(texts)
})
