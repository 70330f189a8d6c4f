import { pending } from '../../pending.ts'

/** Lets the driver choose a file or, with `camera`, take a picture. Undefined if he does neither. */
export function pickFile(accept: string, camera?: 'environment'): Promise<File | undefined> {
  const { promise, settle } = pending<File | undefined>()
  // A browser opens its list of files only just after a tap, and doesn't report that it hasn't.
  if (!navigator.userActivation.isActive) settle(undefined)
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = accept
  if (camera) input.capture = camera
  input.onchange = () => settle(input.files?.[0])
  input.oncancel = () => settle(undefined)
  input.click()
  return promise
}
