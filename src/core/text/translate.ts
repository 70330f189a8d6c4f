let lookUp = (text: string) => text

/** The text in the driver's language. Until the translations are loaded, it stays English. */
export const translate = (text: string) => lookUp(text)

export function setTranslation(newLookUp: (text: string) => string): void {
  lookUp = newLookUp
}
