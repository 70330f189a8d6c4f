/** On a scale of 100: what is lower is breathing and road noise. */
const QUIET = 20

/**
 * Whose picture shows when several are in a call: the loudest person. While everybody is quiet it stays with the last one,
 * if he is still there. `levels` holds who can be seen, by person id, in the order in which they were first heard.
 */
export function talkingPerson(levels: ReadonlyMap<number, number>, last?: number): number | undefined {
  const stays = last !== undefined && levels.has(last) ? last : levels.keys().next().value
  let [loudest, loudness] = [stays, QUIET]
  for (const [person, level] of levels) if (level > loudness) [loudest, loudness] = [person, level]
  return loudest
}
