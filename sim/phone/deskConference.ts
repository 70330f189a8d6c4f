/*
 * Puts real media and a drawn dispatcher into the simulated conference. It replaces connect, and
 * join within its result, with wrappers that call the originals first.
 */
import type { Network } from '../../src/platform/links/network.ts'
import { DISPATCHER } from '../carrier/company.ts'
import { type Films, type SimulatedConference, simulatedConference } from './conference.ts'

/** For a browser: it uses the real camera and microphone. The dispatcher enters the call two seconds after the driver. */
export function deskConference(network: Network): SimulatedConference {
  const conference = simulatedConference(network, FILMS)
  // Kept before the replacement below, or the wrapper would call itself.
  const { connect } = conference
  network.onChange((kind) => kind === 'none' && conference.call?.news.lost())
  conference.connect = async (invitation, news) => {
    const connected = await connect(invitation, news)
    if (!connected.ok) return connected
    const { join } = connected.value
    connected.value.join = (own) => {
      join(own)
      // If the call has been left by then and no other joined, enters finds no call and does
      // nothing.
      setTimeout(() => conference.enters({ id: 'office', name: String(DISPATCHER.id) }), 2000)
    }
    return connected
  }
  return conference
}

const FILMS: Films = {
  // A rejection is caught by the simulated conference, which then has no track of that kind.
  own: (kind, facingMode) =>
    navigator.mediaDevices.getUserMedia(kind === 'audio' ? { audio: true } : { video: { facingMode } }),
  office: (kind) => (kind === 'video' ? dispatcher() : undefined),
}

/** The dispatcher's picture: she nods. */
function dispatcher(): MediaStream {
  const canvas = Object.assign(document.createElement('canvas'), { width: 320, height: 240 })
  const pen = canvas.getContext('2d')!
  const circle = (colour: string, x: number, y: number, radius: number) => {
    pen.fillStyle = colour
    pen.beginPath()
    pen.arc(x, y, radius, 0, 2 * Math.PI)
    pen.fill()
  }
  const film = canvas.captureStream(10)
  // Ten drawings a second match the capture rate. Each starts with the background, which wipes the
  // last one.
  const nod = setInterval(() => {
    if (!film.active) clearInterval(nod)
    // The head moves between 101 and 109, once up and down in about 1.9 seconds.
    const y = 105 + 4 * Math.sin(Date.now() / 300)
    pen.fillStyle = '#8fa9b8'
    pen.fillRect(0, 0, 320, 240)
    circle('#b3541e', 160, 250, 85)
    circle('#4a2f22', 160, y - 10, 58)
    circle('#e8b594', 160, y, 48)
    for (const x of [143, 177]) circle('#26211d', x, y - 6, 5)
  }, 100)
  return film
}
