import './videoDialog.css'
import { pending } from '../../pending.ts'

/** Shows a film or the camera's picture on the whole screen, until the driver closes it or `close` is called. */
export function videoDialog(video: HTMLVideoElement) {
  const { promise: closed, settle } = pending<void>()
  const dialog = document.createElement('dialog')
  const close = document.createElement('button')
  dialog.className = 'video-dialog'
  close.textContent = '✕'
  close.ariaLabel = 'Close'
  close.onclick = () => dialog.close()
  dialog.onclose = () => {
    dialog.remove()
    settle()
  }
  dialog.append(video, close)
  document.body.append(dialog)
  dialog.showModal()
  return { closed, close: () => dialog.close() }
}
