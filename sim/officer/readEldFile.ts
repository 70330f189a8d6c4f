// How an officer's computer reads an ELD output file. Written from the rule's form of the file, not from the app's writer.

type Segment = {
  title: string
  /**
   * How many fields each record has, without its line check value; the last number is that of all further records. The
   * login report isn't checked: its records are the server's own.
   */
  lengths: number[]
  hasEventCheck?: boolean
  /** Which field holds the record's date, counted from 1. The next one holds the time. */
  date?: number
  /** Which field holds a number of the truck list, and which one of the user list. */
  truck?: number
  user?: number
}

const SEGMENTS: Segment[] = [
  { title: 'ELD File Header Segment:', lengths: [5, 3, 3, 5, 2, 6, 4] },
  { title: 'User List:', lengths: [4] },
  { title: 'CMV List:', lengths: [3] },
  { title: 'ELD Event List:', lengths: [17], hasEventCheck: true, date: 6, truck: 13, user: 14 },
  { title: 'ELD Event Annotations or Comments:', lengths: [6], date: 4 },
  { title: "Driver's Certification/Recertification Actions:", lengths: [6], date: 3, truck: 6 },
  { title: 'Malfunctions and Data Diagnostic Events:', lengths: [8], date: 4, truck: 8 },
  { title: 'ELD Login/Logout Report:', lengths: [] },
  { title: 'CMV Engine Power-Up and Shut Down Activity:', lengths: [12], date: 3, truck: 9 },
  { title: 'Unidentified Driver Profile Records:', lengths: [15], hasEventCheck: true, date: 6, truck: 13 },
  { title: 'End of File:', lengths: [] },
]

const COUNTED = '123456789.......ABCDEFGHIJKLMNOPQRSTUVWXYZ......abcdefghijklmnopqrstuvwxyz'

const worthOf = (character: string) => (character === '.' ? 0 : COUNTED.indexOf(character) + 1)
const turned = (byte: number) => ((byte * 8) % 256) + Math.floor(byte / 32)
const hex = (value: number, digits: number) => `000${value.toString(16)}`.slice(-digits).toUpperCase()

function checkOf(text: string, mask: number): number {
  const sum = text.split('').reduce((total, character) => total + worthOf(character), 0)
  return turned(sum % 256) ^ mask
}

export type OfficersFile = {
  /** The records of each segment, by its title. Their check values are left out. */
  segments: Record<string, string[][]>
  /** Why an officer's computer wouldn't take the file. */
  faults: string[]
}

const DATE = /^(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])\d\d$/
const CLOCK = /^([01]\d|2[0-3])[0-5]\d[0-5]\d$/

/** A record with an impossible time, or of a truck or a user that the file doesn't list. */
function strayRecords(segments: OfficersFile['segments']): string[] {
  const numbersOf = (title: string) => (segments[title] ?? []).map(([number]) => number)
  const [trucks, users] = [numbersOf('CMV List:'), numbersOf('User List:')]
  return SEGMENTS.flatMap(({ title, date, truck, user }) =>
    (segments[title] ?? [])
      .filter(
        (record) =>
          (date && !(DATE.test(record[date - 1]) && CLOCK.test(record[date]))) ||
          (truck && !trucks.includes(record[truck - 1])) ||
          (user && !users.includes(record[user - 1])),
      )
      .map((record) => `Stray record in ${title} ${record}`),
  )
}

export function readEldFile(text: string): OfficersFile {
  const faults: string[] = []
  const segments: OfficersFile['segments'] = {}
  if (/[^ -~\r]/.test(text)) faults.push('It holds more than plain characters')
  if (!text.endsWith('\r')) faults.push('Its last line has no end')
  if (/,(NaN|undefined),/.test(text)) faults.push('A field lacks its number')

  let place = -1
  let sum = 0
  const lines = text.split('\r').slice(0, -1)
  for (const line of lines) {
    if (line === SEGMENTS[place + 1]?.title) {
      place++
      segments[line] = []
      continue
    }
    const segment = SEGMENTS[place]
    if (!segment) return { segments, faults: [...faults, `It begins with ${line}`] }
    const records = segments[segment.title]
    if (segment.title === 'End of File:') {
      const expected = hex(turned(Math.floor(sum / 256) % 256) * 256 + turned(sum % 256), 4)
      const isRight = Number.parseInt(line, 16) === (Number.parseInt(expected, 16) ^ 0x969c)
      if (!isRight || !/^[0-9A-F]{4}$/.test(line)) faults.push(`Wrong file check value ${line}`)
      records.push([line])
      continue
    }
    const fields = line.split(',')
    const lineCheck = fields.pop()
    const value = checkOf(fields.join(','), 0x96)
    sum += value
    if (lineCheck !== hex(value, 2)) faults.push(`Wrong line check value: ${line}`)
    const length = segment.lengths[records.length] ?? segment.lengths.at(-1)
    if (length !== undefined && fields.length !== length) faults.push(`${fields.length} fields: ${line}`)
    if (segment.hasEventCheck && fields.pop() !== hex(checkOf(fields.join(','), 0xc3), 2))
      faults.push(`Wrong event check value: ${line}`)
    records.push(fields)
  }
  if (place !== SEGMENTS.length - 1) faults.push(`It ends after ${SEGMENTS[place]?.title}`)
  if (segments['End of File:']?.length !== 1) faults.push('It has no file check value')
  if (segments['ELD File Header Segment:']?.length !== 7) faults.push('Its header is incomplete')
  return { segments, faults: [...faults, ...strayRecords(segments)] }
}
