/**
 * The phone keeps the app, so that it opens without a network. A new version is fetched as a whole beside the one that
 * runs, and takes over here, before anything else has started: a running app never changes.
 */
export async function takeNewVersion(): Promise<void> {
  const kept = await navigator.serviceWorker.getRegistration()
  if (!kept?.waiting) return

  const taken = new Promise((done) => {
    navigator.serviceWorker.addEventListener('controllerchange', done, { once: true })
  })
  kept.waiting.postMessage({ type: 'SKIP_WAITING' })
  await taken
  location.reload()
  // The old version ends here.
  await new Promise(() => undefined)
}

/** For the next start. Without a network there is nothing to look for. */
export async function lookForNewVersion(): Promise<void> {
  const kept = await navigator.serviceWorker.register('sw.js')
  await kept.update().catch(() => undefined)
}
