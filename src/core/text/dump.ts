/** A record as lines of the device log, its members indented below their name. */
export function dumpOf(value: unknown, level = 0): string {
  if (!isRecord(value)) return `===>${value}<===(${typeof value})`
  const indent = ' '.repeat(4 * (level + 1))
  const lines = Object.entries(value ?? {}).map(([key, member]) =>
    isRecord(member)
      ? `${indent}'${key}' ...\n${dumpOf(member, level + 1)}`
      : `${indent}'${key}' => "${member}"\n`,
  )
  return lines.join('')
}

/** A missing value counts as a record without members. */
const isRecord = (value: unknown) => typeof value === 'object' || value === undefined
