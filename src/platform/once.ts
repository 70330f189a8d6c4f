/** Made when it is first asked for; anew after it failed, and when `make` itself says that it no longer serves. */
export function once<Value>(make: (forget: () => void) => Promise<Value>): () => Promise<Value> {
  let made: Promise<Value> | undefined
  const forget = () => {
    made = undefined
  }
  return () => {
    if (!made) {
      made = make(forget)
      made.catch(forget)
    }
    return made
  }
}
