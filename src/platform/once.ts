/** Made when it is first asked for; anew after it failed, and when `make` itself says that it has ended. */
export function once<Value>(make: (ended: () => void) => Promise<Value>): () => Promise<Value> {
  let made: Promise<Value> | undefined
  return () => {
    if (!made) {
      // What has ended by now may have been replaced long ago.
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
