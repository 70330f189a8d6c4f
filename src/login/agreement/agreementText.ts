/**
 * Holds the wording of the agreement as plain data: an ordered list of sections, each a heading
 * and one paragraph. The strings are single-quoted, so an apostrophe within them has to be the
 * curly one, as in “truck’s”; a straight one would end the string.
 */
export const AGREEMENT = [
  {
    heading: 'Your log is yours',
    body: 'You keep your own record of duty status with this app. Check it, correct it and certify it each day. What the app records by itself, you may annotate, but not remove.',
  },
  {
    heading: 'Who sees it',
    body: 'Your carrier receives your log, your truck’s position while you work, and what the engine reports. At the roadside you show it to an officer who asks for it.',
  },
  {
    heading: 'Drive first',
    body: 'Do not use the app while the truck moves. Stop in a safe place before you change or read anything.',
  },
  {
    heading: 'The rules stay with you',
    body: 'The app counts the hours that the regulations leave you, from what it knows. You and your carrier remain responsible for keeping to them, and for keeping paper logs at hand in case the device fails.',
  },
]
