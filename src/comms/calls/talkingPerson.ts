/** Of 100. Lower levels are breathing and road noise. */
const QUIET = 20

/**
 * The person whose picture is shown when several are in a call: the loudest one. While everybody is quiet, that is still
 * the `last` one who talked. `levels` holds those with a picture. Key: person id, in the order in which they were first heard.
 */
export function talkingPerson(levels: ReadonlyMap<number, number>, last?: number): number | undefined {
  const stays = last !== undefined && levels.has(last) ? last : levels.keys().next().value
  let [loudest, loudness] = [stays, QUIET]
  for (const [person, level] of levels) if (level > loudness) [loudest, loudness] = [person, level]
  return loudest
}
