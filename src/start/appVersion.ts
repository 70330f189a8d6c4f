/**
 * Keeps the app on the phone, so that it opens without a network. A new version is fetched as a whole beside the one
 * that runs and takes over here, before anything else of the app has started: a running app never changes.
 */
export async function useNewestVersion(): Promise<void> {
  const { serviceWorker } = navigator
  const registration = await serviceWorker.getRegistration()
  if (registration?.waiting) {
    const taken = new Promise((done) => {
      serviceWorker.addEventListener('controllerchange', done, { once: true })
    })
    registration.waiting.postMessage({ type: 'SKIP_WAITING' })
    await taken
    location.reload()
  }
  await serviceWorker.register('sw.js')
}
