import { CERTIFIED } from '../../../src/records/log/elogRow.ts'
import type { Holdings, Row } from '../../carrier/holdings.ts'
import type { Entry } from './entries.ts'

type Kind = {
  /** The carrier's copies of an entry: a text for each, with what must have come along. `place`: the entry's stop, or its past day. */
  held(carrier: Holdings, number: number, driver: number, place: number): string[]
  whole(number: number): string
}

const KINDS: Record<string, Kind> = {
  fuel: {
    held: ({ received }, number, driver) =>
      such(received.vehicleRecords, { NOTES: `Pump ${number}`, PEOPLEID: driver }).map(
        ({ FUELGALLONS }) => `${FUELGALLONS} gallons`,
      ),
    whole: (number) => `${number} gallons`,
  },
  repair: {
    held: ({ received }, number) =>
      such(received.vehicleRecords, { PARTS: `Part ${number}` }).map(({ PICTUREID }) =>
        such(received.signatures, { id: Number(PICTUREID) })
          .map(signature)
          .join(),
      ),
    whole: (number) => `signed by Signer ${number}, ${number} bytes`,
  },
  inspection: {
    held: ({ received, assets }, number, driver) =>
      such(received.vehicleRecords, { PEOPLEID: driver })
        .filter(({ INSPECTITEMS }) => JSON.stringify(INSPECTITEMS ?? '').includes(`Lamp ${number}`))
        // The four trailers are named 9000 to 9003.
        .map(({ ASSETID }) => String(assets.find(({ ID }) => ID === ASSETID)?.AN.slice(0, 11))),
    whole: () => 'Trailer 900',
  },
  photo: {
    held: ({ received }, number) =>
      such(received.pictures, { SAVE_FILE_TYPE: '2', size: number }).map(
        ({ MAIN_PICID }) => `on ${such(received.pictures, { id: Number(MAIN_PICID) }).length} photo`,
      ),
    whole: () => 'on 1 photo',
  },
  delivery: {
    held: ({ received }, number) =>
      such(received.signatures, { CHECKNUM: `${number}` }).map(
        ({ size, STOPNOTES }) => `${size} bytes, ${STOPNOTES}`,
      ),
    whole: (number) => `${number} bytes, Dock ${number}`,
  },
  'billed time': {
    held: ({ received }, number) =>
      such(received.billedTimes, { RATEID: number }).map(({ STOPTIMER }) =>
        Number(STOPTIMER) > 0 ? 'ended' : 'runs',
      ),
    whole: () => 'ended',
  },
  ticket: {
    held: ({ received }, number) =>
      (received.tickets ?? [])
        .filter(({ NOTES }) => String(NOTES).includes(`Ticket ${number}:`))
        .map(() => 'told'),
    whole: () => 'told',
  },
  mail: {
    held: ({ received }, number) =>
      such(received.sentLogs, { EMAIL: `office${number}@state.example` }).map(({ BODY }) => String(BODY)),
    whole: (number) => `Mail ${number}`,
  },
  trailer: {
    held: ({ assets }, number) => such(assets, { AN: `Van ${number}` }).map(() => 'made'),
    whole: () => 'made',
  },
  location: {
    held: ({ places }, number) => such(places, { JobName: `Pit ${number}` }).map(() => 'made'),
    whole: () => 'made',
  },
  load: {
    held: ({ days }, number, driver) =>
      such(Object.values(days[driver]), { ROUTETRACKINGID: `Load ${number}` }).map(() => 'declared'),
    whole: () => 'declared',
  },
  'certified day': {
    held({ received, logs }, number, driver, day) {
      const certifications = such(logs[driver], { DUTYSTATUS: CERTIFIED, STARTTIME: day })
      return such(received.signatures, { JOBCONTACT: `Signer ${number}` }).map(
        (row) => `${signature(row)}, ${certifications.length} in the log`,
      )
    },
    whole: (number) => `signed by Signer ${number}, ${number} bytes, 1 in the log`,
  },
  stop: {
    // The driver may go on with the stop on the next days, so it counts once a day.
    held({ routes }, _, driver, place) {
      const days = such(routes[driver], { JobName: `Pit ${place}` }).map(({ date }) => String(date))
      return new Set(days).size === days.length ? days.slice(0, 1).map(() => 'planned') : days
    },
    whole: () => 'planned',
  },
  note: {
    // A duty into whose midst another one was put since has its note at both ends.
    held({ logs }, number, driver) {
      const noted = logs[driver].filter(({ REASON }) => String(REASON).includes(`Note ${number}`))
      return [...new Set(noted.map(({ DUTYSTATUS }) => DUTYSTATUS))].map(() => 'in the log')
    },
    whole: () => 'in the log',
  },
}

const such = (rows: Row[] = [], told: Row) =>
  rows.filter((row) => Object.entries(told).every(([field, value]) => row[field] === value))

const signature = ({ JOBCONTACT, size }: Row) => `signed by ${JOBCONTACT}, ${size} bytes`

/**
 * For a phone that has sent everything. The carrier must have each entry once, and whole. If the app never answered, the entry may be
 * missing.
 */
export const faultsOfEntries = (entries: Entry[], carrier: Holdings, driver: number): string[] =>
  entries.flatMap((entry) => {
    const { kind, number, place = 0, outcome } = entry
    const held = KINDS[kind].held(carrier, number, driver, place)
    const isRight = isOnce(entry, held)
    return isRight ? [] : [`${kind} ${number} was ${outcome}, and the carrier has [${held.join('; ')}]`]
  })

function isOnce({ kind, number, outcome }: Entry, held: string[]): boolean {
  if (held.length === 0) return outcome !== 'stored'
  return outcome !== 'refused' && held.length === 1 && held[0] === KINDS[kind].whole(number)
}
