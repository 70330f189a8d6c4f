let lookUp = (text: string) => text

/** A text in the driver's language; itself until the translations are there. */
export const translate = (text: string) => lookUp(text)

export function setTranslation(newLookUp: (text: string) => string): void {
  lookUp = newLookUp
}
