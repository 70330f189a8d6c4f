/**
 * Keeps the app on the phone, so that it opens without a network, and looks for a new version. That one is fetched as a
 * whole beside the one that runs, and shows at the next start.
 */
export async function keepOnPhone(): Promise<void> {
  const kept = await navigator.serviceWorker.register(`${import.meta.env.BASE_URL}serviceWorker.js`)
  // Without a network there is nothing to look for.
  await kept.update().catch(() => undefined)
}
