import './videoDialog.css'
import { pending } from '../../pending.ts'

/** A picture that fills the screen until the driver closes it, or its caller does. */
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
