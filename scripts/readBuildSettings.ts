/*
 * Merges the build's settings from three layers and checks each value that differs from the
 * defaults. `readBuildSettings` gathers the file and the flags into one object by section, and
 * `withOwn` lays that over a copy of the defaults. There each name must exist and its value must
 * pass `fits`, or the build stops with an error.
 */
import { readFileSync } from 'node:fs'
import { type BuildSettings, DEFAULTS } from '../src/core/buildSettings.ts'

type Sections = Record<string, Record<string, unknown>>
type Environment = Partial<Record<string, string>>

/** The defaults, over them the file that `BUILD_SETTINGS` names, and over that the flags in `EDITION`. */
export function readBuildSettings({ BUILD_SETTINGS: file, EDITION = '' }: Environment): BuildSettings {
  const own: Sections = file ? JSON.parse(readFileSync(file, 'utf8')) : {}
  return withOwn({ ...own, edition: { ...own.edition, ...flagsOf(EDITION) } })
}

/** `agriculture,vexaeld=0` */
function flagsOf(list: string) {
  const flags = list.split(/[,\s]+/).filter(Boolean)
  // A bare name counts as 1. Text that is no number becomes NaN, which `fits` then refuses.
  return Object.fromEntries(
    flags.map((flag) => flag.split('=')).map(([name, value = 1]) => [name, Number(value)]),
  )
}

/** The defaults with the carrier's own values. A misspelled name is an error: else the default server or password would silently stay. */
export function withOwn(own: Sections): BuildSettings {
  // The loop writes into this object, so without the copy one call would change the defaults for
  // the next.
  const settings: Sections = structuredClone(DEFAULTS)
  for (const [section, values] of Object.entries(own)) {
    for (const [name, value] of Object.entries(values)) {
      const byDefault = settings[section]?.[name]
      if (byDefault === undefined) throw new Error(`There is no build setting ${section}.${name}`)
      if (!fits(section, name, value, byDefault))
        throw new Error(
          `The build setting ${section}.${name} can't be ${JSON.stringify(value)}; its default is ${JSON.stringify(byDefault)}`,
        )
      settings[section][name] = value
    }
  }
  return settings as BuildSettings
}

const isHost = (value: unknown) => typeof value === 'string' && /^[a-z\d.-]+(:\d+)?$/.test(value)

const isUpTo = (value: unknown, most: number) =>
  Number.isSafeInteger(value) && Number(value) >= 0 && Number(value) <= most

function fits(section: string, name: string, value: unknown, byDefault: unknown): boolean {
  // This comes before the test for `servers`, since a default that is a list needs at least two
  // hosts in its place, whatever its section.
  if (Array.isArray(byDefault)) return Array.isArray(value) && value.length > 1 && value.every(isHost)
  if (section === 'servers') return isHost(value)
  if (section === 'edition') return value === 0 || value === 1 || (name === 'vexaeld' && value === 2)
  if (section === 'sampleCheck') return isUpTo(value, name === 'firstDigit' ? 28 : Infinity)
  // It must begin and end with a slash: `/` and `/log/` fit, `log` and `/log` don't.
  if (name === 'path') return typeof value === 'string' && /^\/([\w.~-]+\/)*$/.test(value)
  return typeof value === typeof byDefault
}
