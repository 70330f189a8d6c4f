// What the app words otherwise than the languages' tables do: each names the rows that say the same. A carrier's own table may
// take the place of ours at any time, so a row more in ours would not last.
const SAID_BY: Record<string, string> = {
  'Take a 30-minute break': '<Take 30 Minute Break>',
  'Sleeper Berth': '<Sleeping>',
  Sleeper: '<Sleeping>',
  'On-duty Not Driving': '<On Duty (Not Driving)>',
  'Authorized Personal Use of CMV': '<Authorized Personal Use of> CMV',
  'Bluetooth must be enabled to use the engine connection': '<BlueToothMustBeEnabled>',
  'Looking for the engine device': '<No Connection in Range>',
  'Add New Source': '<Add Source>',
  'Commodity Source List': '<Commodity List>',
  'Map It': '<Show Map>',
  Msg: '<Messages Waiting>',
  'Days to upload: {0}': '<upload>: {0} <day(s)>',
  'Shift Reset': '<Shift> <Reset>',
  'Cycle Reset': '<Cycle> <Reset>',
  Logout: '<Log Out>',
  'Pre-Trip Inspection': '<Pre-Trip> <Inspection>',
  'ELD Status': '<HOS Status>',
  'Initialize Odometer': '<Initialize> <Odometer>',
  'Dash Cam Settings': '<Dash Cam> <Settings>',
  'Sync:': '<Sync>:',
  'Missing Odometer value': '<Missing Odometer>',
  'All logs are certified': '<No Logs to Certify>',
  'All driving of your trucks is in a log.': '<No Unidentifed Driving Records Found>',
  'Restore Point': '<Choose Log SnapShot>',
  'Oops your email address is invalid. Try again.': '<Oops, your email address is invalid>',
}

/** By other rows of the table; nothing where one of them is missing. */
export function saidOtherwise(key: string, rowOf: (name: string) => string | undefined): string | undefined {
  const words = Object.hasOwn(SAID_BY, key) ? SAID_BY[key] : ''
  const names = [...words.matchAll(/<(.+?)>/g)].map(([, name]) => name)
  if (names.length === 0 || !names.every(rowOf)) return undefined
  return words.replace(/<(.+?)>/g, (_, name) => rowOf(name)!)
}
