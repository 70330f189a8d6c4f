/** Calls `make` on first use, and returns the same result from then on. It calls `make` again if that has failed, or has called `ended`. */
export function once<Value>(make: (ended: () => void) => Promise<Value>): () => Promise<Value> {
  let made: Promise<Value> | undefined
  return () => {
    if (!made) {
      // An old result may report its end when a newer one is in use.
      const ended = () => {
        if (made === mine) made = undefined
      }
      const mine = make(ended)
      made = mine
      mine.catch(ended)
    }
    return made
  }
}
