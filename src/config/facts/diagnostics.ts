// How much the server wants to know of this phone. Written by jobs/ only.
import { record } from '../../core/record.ts'

export const diagnostics = record(() => ({
  /** 0 nothing, 1 faults show as toasts, 2 and more also log every statement. */
  showAppDiagnostics: 0,
}))

export const kavrinAdmin = () => diagnostics.showAppDiagnostics !== 0
