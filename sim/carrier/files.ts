/*
 * Makes the files that the phone downloads, at the moment they are asked for. `fileAt` tries the
 * path against the forms in `FILES`, and the first that fits passes its captured parts to a maker,
 * which returns the content as text. Only the language table reads from disk; it is put together
 * from the app's own JSON files.
 */
import { readFileSync } from 'node:fs'
import { programOf } from '../truck/devices/iosix/program.ts'
import { textOf } from '../truck/devices/serial/protocol.ts'
import { mapTile } from './map/tile.ts'
import type { Answer } from './trouble.ts'

/** A PDF file of one page, which any reader opens. */
function paper(title: string): string {
  const lines = [
    'Spring River Freight Lines',
    title,
    'Goods received in good order:',
    '______________________________',
  ]
  // `Td` sets the start of the first line, `TL` the line spacing of 28, and `T*` moves down by it
  // after each line. Brackets or backslashes in a line would break its PDF string; a title from
  // the path can't contain them, as the form in `FILES` admits only word characters and hyphens.
  const text = `BT /F 16 Tf 60 720 Td 28 TL ${lines.map((line) => `(${line}) Tj T*`).join(' ')} ET`
  // An object's number is its position here plus one, and references such as `4 0 R` rely on that,
  // so the order must stay.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>',
    `<</Length ${text.length}>>stream\n${text}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ]
  let file = '%PDF-1.4\n'
  // Each offset is taken before its object is appended: the first is 9, the length of the header
  // line. Lengths in characters serve as byte offsets only while the whole file is ASCII. An entry
  // of the table must be exactly 20 bytes long, hence the padding and the space before the line
  // break.
  const places = objects.map((object, index) => {
    const place = file.length
    file += `${index + 1} 0 obj${object}endobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`
  // `file` doesn't include the table yet, so its length is where `xref` begins, as `startxref`
  // requires.
  return `${file}${table}trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF`
}

const banner = (name: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="160"><rect width="100%" height="100%" fill="#b3541e"/>
<text x="320" y="92" font-family="sans-serif" font-size="36" fill="#fff" text-anchor="middle">${name.replaceAll('-', ' ')}</text></svg>`

/** The banners that the home page shows in turn. */
export const BANNERS = [
  { fileName: 'Truck-wash-at-the-yard.svg', showTime: 15, linkTo: 'https://www.vexaeld.example/wash' },
  {
    fileName: 'Drivers-picnic.svg',
    showTime: 30,
    linkTo: 'banner.html',
    bannerPageTitle: 'Drivers’ picnic',
    bannerBody:
      '<p>Saturday from <b>11 AM</b> behind the yard. Bring your family.</p><img id="place" alt="Where it is"><p>Questions? <a href="tel:+14175550142">Call the office</a>.</p>',
    fileList: [{ name: 'Behind-the-yard.svg', itemid: 'place' }],
  },
]

/**
 * The order sets the columns of the table, and each name also leads to its file: `SimpChina` is
 * read from `simpChina.json`.
 */
const LANGUAGES = ['English', 'Spanish', 'French', 'German', 'SimpChina', 'TradChina', 'Punjabi']

function translations(): string {
  const tables = LANGUAGES.map((name): Record<string, string> => {
    const file = `src/i18n/languages/${name[0].toLowerCase()}${name.slice(1)}.json`
    return JSON.parse(readFileSync(file, 'utf8'))
  })
  // The keys of every language are joined, so a text that English lacks still gets a row. Where a
  // language has no translation, its column stays empty and the later ones keep their places.
  const keys = new Set(tables.flatMap(Object.keys))
  const rows = [...keys].map((key) => [key, ...tables.map((table) => table[key] ?? '')])
  return [['Language', ...LANGUAGES], ...rows].map((row) => `${row.join('|')}\r\n`).join('')
}

/**
 * The groups of a form become the arguments of its maker, in order: `/tiles/5/8/12.svg` calls
 * `mapTile(5, 8, 12)`. The settings reply tells the phone this tile path as `OpenStreetMapPath`,
 * so the two have to change together.
 */
const FILES: [path: RegExp, type: string, make: (...parts: string[]) => string][] = [
  [/^\/app\/docs\/stops\/([\w-]+)\.pdf$/, 'application/pdf', (name) => paper(name.replace('-', ' '))],
  [/^\/app\/docs\/language\.txt$/, 'text/plain', translations],
  [
    /^\/app\/docs\/firmware\/ELDv\d-([\w-]+)\.bin$/,
    'application/octet-stream',
    (version) => textOf(programOf(version, { bytes: 12_000 })),
  ],
  [
    /^\/app\/docs\/firmware\/([\w-]+)\.(user[12])\.2048\.new\.3\.bin$/,
    'application/octet-stream',
    (version, place) => textOf(programOf(version, { place, bytes: 12_000 })),
  ],
  [/^\/app\/docs\/banner\/([\w-]+)\.svg$/, 'image/svg+xml', banner],
  [
    /^\/tiles\/(\d{1,2})\/(\d+)\/(\d+)\.svg$/,
    'image/svg+xml',
    (...tile) => mapTile(...(tile.map(Number) as [number, number, number])),
  ],
]

export function fileAt(path: string): Answer {
  for (const [form, type, make] of FILES) {
    const parts = form.exec(path)
    if (parts) return { status: 200, text: make(...parts.slice(1)), type }
  }
  return undefined
}
