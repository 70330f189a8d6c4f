/** Tells whoever listens for uncaught errors, while the work goes on. */
export function report(fault: unknown): void {
  queueMicrotask(() => {
    throw fault
  })
}
