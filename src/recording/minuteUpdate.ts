/** Brings today's log up to the next whole minute. */
export async function updateElog(): Promise<void> {}

export function startUpdateElog(): void {}

export function stopUpdateElog(): void {}
