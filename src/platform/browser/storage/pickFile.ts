import { pending } from '../../pending.ts'

/** The driver's own choice of a document, or a picture fresh from the camera; undefined when there is none. */
export function pickFile(accept: string, camera?: 'environment'): Promise<File | undefined> {
  const { promise, settle } = pending<File | undefined>()
  // Without a touch just before, a browser shows no chooser and tells nobody.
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
