/*
 * Tests a call between two browser pages over a conference server on this machine. The test writes
 * the server's settings, a wrapped client library and a small page into its output folder, builds
 * and serves the page with Vite, and lets two people enter the same room. Functions given to
 * `evaluate` run inside the page, so they share state through its globals. The checks build on
 * each other: both see and hear, one changes his camera, he leaves during another change, and at
 * last the server is stopped.
 */
import { spawn } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:net'
import { join, resolve } from 'node:path'
import { expect, type Page, test } from '@playwright/test'
import { build, preview } from 'vite'
import type { OwnTrack, Room } from '../../senses/conference.ts'
import type { browserConference } from './conference.ts'
import type { ClientTrack } from './conferenceClient.ts'

/**
 * Set by the script in PAGE. Declared here only so that functions sent to the page can be
 * type-checked.
 */
declare const conference: ReturnType<typeof browserConference>
declare global {
  var room: Room
  var heard: string[]
  // While this is set, a change of tracks never ends, and the new track is handed to this function
  // instead.
  var hangs: (change: ClientTrack) => void
}

test.use({
  permissions: ['camera', 'microphone'],
  // The switches supply a made-up camera and microphone, grant their use without a question, allow
  // connections within one machine and let sound play without a tap.
  launchOptions: async ({ launchOptions }, use) =>
    use({
      ...launchOptions,
      args: [
        '--use-fake-device-for-media-stream',
        '--use-fake-ui-for-media-stream',
        '--allow-loopback-in-peer-connection',
        '--autoplay-policy=no-user-gesture-required',
      ],
    }),
})

/**
 * Listening on port 0 makes the system choose a free one. The number is given out only after
 * closing, so that the conference server can take it.
 */
const freePort = () =>
  new Promise<number>((found) => {
    const server = createServer().listen(0, 'localhost', () => {
      const { port } = server.address() as { port: number }
      server.close(() => found(port))
    })
  })

/** A conference server without a video bridge: two people are connected directly. */
const serverSettings = (folder: string, port: number) => `
  run_as_root = true
  data_path = "${folder}"
  log = { info = "${folder}/prosody.log" }
  interfaces = { "127.0.0.1", "::1" }
  http_ports = { ${port} }
  https_ports = { }
  c2s_ports = { }
  s2s_ports = { }
  modules_enabled = { "saslauth", "disco", "ping", "websocket" }
  modules_disabled = { "s2s" }
  consider_websocket_secure = true
  VirtualHost "localhost"
    authentication = "anonymous"
  Component "conference.localhost" "muc"
    muc_room_locking = false
    muc_room_default_public_jids = true
`

/** The published library, made to connect to that server. It sometimes never ends a change of cameras; here it does so on demand. */
const clientLibrary = (port: number) => `
  import client from ${JSON.stringify(resolve('node_modules/@lyno/lib-jitsi-meet/lib-jitsi-meet.min.js'))}
  const { JitsiConnection } = client
  client.JitsiConnection = class extends JitsiConnection {
    constructor(app, token, options) {
      const hosts = { domain: 'localhost', muc: 'conference.localhost' }
      const serviceUrl = 'ws://localhost:${port}/xmpp-websocket'
      super(undefined, undefined, { ...options, hosts, serviceUrl, bosh: undefined })
    }
    initJitsiConference(room, options) {
      const made = super.initJitsiConference(room, { ...options, disableFocus: true })
      const replaceTrack = made.replaceTrack.bind(made)
      made.replaceTrack = (old, by) => (globalThis.hangs ? new Promise(() => hangs(by)) : replaceTrack(old, by))
      return made
    }
  }
  export default client
`

/**
 * The path is absolute because the page is written to the output folder, away from the sources.
 */
const PAGE = `<script type="module">
  import { browserConference } from ${JSON.stringify(resolve('src/platform/browser/senses/conference.ts'))}
  globalThis.conference = browserConference()
</script>`

test('two people in a call see and hear each other, also after one has changed his camera', async ({
  browser,
}, { outputDir }) => {
  mkdirSync(outputDir, { recursive: true })
  const file = (name: string, content: string) => {
    writeFileSync(join(outputDir, name), content)
    return join(outputDir, name)
  }
  const port = await freePort()
  // With -F the server stays in the foreground, so the kill further down reaches the server
  // itself.
  const prosody = spawn('prosody', [
    '--config',
    file('prosody.cfg.lua', serverSettings(outputDir, port)),
    '-F',
  ])
  file('index.html', PAGE)
  const outDir = join(outputDir, 'app')
  // The alias makes an import of 'conference-client' load the wrapper, which connects to the local
  // server. The project's own Vite settings are left out.
  await build({
    root: outputDir,
    configFile: false,
    logLevel: 'error',
    resolve: { alias: { 'conference-client': file('client.js', clientLibrary(port)) } },
    build: { outDir },
  })
  // Port 0 lets the system choose here too, so the address is read from the server afterwards.
  const server = await preview({ configFile: false, build: { outDir }, preview: { port: 0 } })

  try {
    // An HTTP answer of whatever status shows that the server is up. Only a failed connection
    // gives false.
    const isUp = () =>
      fetch(`http://localhost:${port}`).then(
        () => true,
        () => false,
      )
    await expect.poll(isUp).toBe(true)
    const enter = async (name: string) => {
      const page = await (await browser.newContext({ permissions: ['camera', 'microphone'] })).newPage()
      await page.goto(server.resolvedUrls!.local[0])
      // The page's script is a module, and the call into it must wait until its global is there.
      await page.waitForFunction('globalThis.conference')
      await enterRoom(page, name)
      return page
    }
    // The second `enter` begins only after the first has finished, so the driver is in the room
    // before the office comes in.
    const [driver, office] = [await enter('41'), await enter('50100')]
    for (const page of [driver, office]) await expect.poll(() => isSeenAndHeard(page)).toBe(true)
    // A name is noted once per track, so sound and picture give '41' twice. The set leaves one.
    expect(await office.evaluate(() => [...new Set(heard)])).toEqual(['41'])

    await driver.evaluate(async () => void (await room.switchCamera('environment')))
    for (const page of [driver, office]) await expect.poll(() => isSeenAndHeard(page)).toBe(true)
    expect(await driver.evaluate(leaveWhileCameraChanges)).toBe('ended')
    await expect.poll(() => office.evaluate(() => heard.at(-1))).toBe('left')
    // The driver has already left, so only the office is still there to notice the end of the
    // server.
    prosody.kill()
    await expect.poll(() => office.evaluate(() => heard.at(-1))).toBe('lost')
  } finally {
    // Needed when an earlier check has failed. For a process that has already ended it does
    // nothing.
    prosody.kill()
    await server.close()
  }
})

const enterRoom = (page: Page, name: string) =>
  page.evaluate(async (name) => {
    globalThis.heard = []
    const invitation = { server: 'localhost', app: 'test', token: 'token', room: 'dock4', name }
    const connected = await conference.connect(invitation, {
      track(from, track) {
        heard.push(from.name)
        // The kind, 'audio' or 'video', is also the name of the element. Removing the old player
        // leaves one of each, so the later check looks at the newest track.
        document.querySelector(track.kind)?.remove()
        const player = document.createElement(track.kind)
        player.autoplay = true
        document.body.append(player)
        track.attach(player)
      },
      left: () => heard.push('left'),
      lost: () => heard.push('lost'),
      audioLevel: () => undefined,
      property: () => undefined,
    })
    // An exception in the page rejects the `evaluate` call, and so fails the test with this text.
    if (!connected.ok) throw new Error('No connection')
    globalThis.room = connected.value
    const tracks: OwnTrack[] = await conference.ownTracks('user')
    room.join(tracks)
  }, name)

/** Returns whether the new camera is still on: 'ended' or 'live'. */
async function leaveWhileCameraChanges(): Promise<string> {
  // Waits until the change has got as far as replacing the track, which then hangs with the new
  // camera already on.
  const camera = await new Promise<ClientTrack>((begun) => {
    globalThis.hangs = begun
    // Not awaited, because this change never ends.
    void room.switchCamera('user')
  })
  // Taken before leaving, so that the state of the browser's own track can be read afterwards. It
  // is read right after `leave`, with no wait between, so the camera must be stopped within that
  // call.
  const picture = camera.getTrack()
  room.leave()
  return picture.readyState
}

/** Whether the other person's picture moves, and his sound isn't silent. */
const isSeenAndHeard = (page: Page) =>
  page.evaluate(async () => {
    const [video, audio] = [document.querySelector('video'), document.querySelector('audio')]
    // The width is 0 until the video knows its picture size, so this also waits for the first
    // data.
    if (!video?.videoWidth || !audio?.srcObject) return false
    const shown = video.getVideoPlaybackQuality().totalVideoFrames
    const context = new AudioContext()
    const ear = context.createAnalyser()
    // The analyser isn't connected to an output: it measures the sound without playing it.
    context.createMediaStreamSource(audio.srcObject as MediaStream).connect(ear)
    let loudest = 0
    // The fake microphone beeps once a second.
    for (let round = 0; round < 40; round++) {
      await new Promise((done) => setTimeout(done, 50))
      const sound = new Uint8Array(ear.fftSize)
      ear.getByteTimeDomainData(sound)
      // Silence is 128 in these bytes. A level of 131 differs by 3 and passes the limit below,
      // while 126 differs by 2 and doesn't.
      loudest = Math.max(loudest, ...sound.map((level) => Math.abs(level - 128)))
    }
    // The check is polled and makes a new context each time, so each is closed again.
    await context.close()
    // The frame count must have grown during the 40 rounds of 50 ms, about two seconds. A frozen
    // picture fails even if there is sound.
    return loudest > 2 && video.getVideoPlaybackQuality().totalVideoFrames > shown
  })
