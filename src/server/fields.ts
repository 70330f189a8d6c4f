import { isTrue } from '../core/values.ts'

// Each function reads a field of a server's reply as the type that the app needs. The server may send anything in it.

/** Whether a switch is on: `true`, "true", or any number but 0. A missing or empty field is off. */
export const isOn = (value: unknown): boolean => Boolean(value) && isTrue(value) === 1

export const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/** 0 if the field holds no number. */
export const numberOf = (value: unknown): number => Number.parseFloat(String(value)) || 0
export const wholeOf = (value: unknown): number => Math.trunc(numberOf(value))

/** For a field where a missing value means something else than 0. */
export const numberOrNull = (value: unknown): number | null => {
  const number = Number.parseFloat(String(value))
  return Number.isNaN(number) ? null : number
}

/** An empty record for anything else: the server writes a record without fields as an empty list. */
export const objectOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : {}

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
