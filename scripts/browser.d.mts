/**
 * Gives TypeScript callers the type of the plain JavaScript lookup.
 */
export function browserPath(): string
