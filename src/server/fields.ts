import { isTrue } from '../core/values.ts'

// A field of a reply, read as what it must be. What comes from a server is anything until it is checked.

/** A switch that the server has turned on: true, or anything but 0 and nothing. */
export const isOn = (value: unknown): boolean => Boolean(value) && isTrue(value) === 1

export const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/** 0 where there is none. */
export const numberOf = (value: unknown): number => Number.parseFloat(String(value)) || 0
export const wholeOf = (value: unknown): number => Math.trunc(numberOf(value))

/** Where no value differs from 0. */
export const numberOrNull = (value: unknown): number | null => {
  const number = Number.parseFloat(String(value))
  return Number.isNaN(number) ? null : number
}

/** The server writes a record without fields as an empty list. */
export const objectOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : {}

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
