/** Reports an error as an uncaught one, while the caller goes on. */
export function report(fault: unknown): void {
  queueMicrotask(() => {
    throw fault
  })
}
