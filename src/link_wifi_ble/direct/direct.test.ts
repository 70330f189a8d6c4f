/*
 * Plays the Wi-Fi Direct link from end to end: the phone makes a group, invites the old device
 * over the device's own Wi-Fi, leaves that network and talks within the group. inGroup gives a day
 * on which all this has worked, and the tests then break one part of it. Tests that need an
 * invitation to fail replace createGroup with one that names a group nobody can join. Checks wait
 * in simulated time for the link's own retries.
 */
import fc from 'fast-check'
import { expect, test, vi } from 'vitest'
import { isLinked, linkedDay } from '../../../sim/linkedDay.ts'
import { storeSettings } from '../../config/settings.ts'
import { MINUTE, SECOND } from '../../core/text/units.ts'
import { hearOfColleague } from '../../location/coDriver.ts'
import { done, refused } from '../../platform/tried.ts'
import { deviceTalk } from '../../records/engine/deviceTalk.ts'
import { engineHeard } from '../../records/engine/engineHeard.ts'
import { engineLink } from '../../records/engine/engineLink.ts'
import { firmware } from '../../records/engine/firmware.ts'
import { ON_DUTY } from '../../records/log/elogRow.ts'
import { routeData } from '../../records/route/routeData.ts'
import { createGroup, group, initGroups, removeGroup } from './phoneGroup.ts'

/** The truck's old device has joined the phone's group. */
async function inGroup() {
  const day = await linkedDay({ engineDevice: 'Wi-Fi Direct' })
  // The link isn't there at once: the phone has to join the device's Wi-Fi, send the invitation
  // and wait for the device's address first.
  await day.time.passes(MINUTE)
  return day
}
type Day = Awaited<ReturnType<typeof inGroup>>

test('the device talks in the phone’s group, and the phone is off its network', async () => {
  const { phone } = await inGroup()
  expect([isLinked(), phone.wifi.joined, deviceTalk.wifiDirectIP]).toEqual([true, '', '192.168.49.87'])
  // The passphrase goes to the device in the SETUP line, so a log of that talk could show it.
  expect(engineLink.btLog).not.toContain(phone.wifiDirect.group!.passphrase)
})

const TROUBLES = {
  'the connection breaks': ({ device }) => device.dropsLink(),
  'the device is unplugged': ({ device }) => device.unplug(),
  'the phone drops its group': ({ phone }) => phone.wifiDirect.removeGroup(),
  'the group gets another name': ({ phone }) => {
    // This asks the phone itself and goes past removeGroup in phoneGroup.ts, so the app isn't told
    // by its own code. The next group has another name and passphrase, and the device must be
    // invited again to learn them.
    void phone.wifiDirect.removeGroup()
    phone.wifiDirect.createGroup = async () => {
      phone.wifiDirect.group = { ssid: 'DIRECT-9a-Pixel', passphrase: 'other' }
      return done(phone.wifiDirect.group)
    }
  },
} satisfies Record<string, (day: Day) => unknown>

test.each(Object.entries(TROUBLES))('the link comes back after %s', async (_, begin) => {
  const day = await inGroup()
  await day.driver.goes(ON_DUTY)
  begin(day)
  await day.time.passes(MINUTE)
  // Needed for the unplugged device; the other troubles leave it plugged in.
  day.device.plugIn()
  await day.time.passes(3 * MINUTE)
  expect([isLinked(), day.phone.wifi.joined]).toEqual([true, ''])
})

test('a driver who becomes the co-driver leaves the device to the other phone', async () => {
  const { device, time } = await inGroup()
  await hearOfColleague(true)
  await time.passes(2 * MINUTE)
  expect(device.isHeard()).toBe(false)
})

test('a driver who takes another truck hears no more of the last one', async () => {
  const { device, time } = await inGroup()
  Object.assign(routeData, { routeTractorID: 42 })
  await storeSettings({ ALLOW_CONNECT_TO_PLUGINS_NOT_PAIRED_TO_ASSET: 0 })
  await time.passes(3 * SECOND)
  expect(device.isHeard()).toBe(false)
  // The second look makes sure that the search hasn't taken the last truck's device up again.
  await time.passes(3 * MINUTE)
  expect(device.isHeard()).toBe(false)
})

test('a phone whose device never joins the group gets back to the internet', async () => {
  const { device, phone, time } = await linkedDay({ engineDevice: 'Wi-Fi Direct' })
  await removeGroup()
  // The phone claims success, so the invitation goes out, but no address ever comes back from the
  // device.
  phone.wifiDirect.createGroup = async () => done({ ssid: 'DIRECT-elsewhere', passphrase: 'x' })
  device.dropsLink()
  let onDevice = 0
  for (let minute = 0; minute < 10; minute++) {
    await time.passes(MINUTE)
    if (phone.wifi.joined) onDevice++
  }
  // waitForAddress gives up after at most 11 looks of 4 s, 44 s in all, and the phone then leaves
  // the device's Wi-Fi. Of ten looks, one a minute, at most eight may find it still there.
  expect(onDevice).toBeLessThan(9)
})

test('a device that was only told of the group doesn’t count as connected', async () => {
  const { phone, device, time } = await linkedDay({ engineDevice: 'Wi-Fi Direct' })
  await removeGroup()
  phone.wifiDirect.createGroup = async () => done({ ssid: 'DIRECT-elsewhere', passphrase: 'x' })
  device.dropsLink()
  const offItsNetwork: boolean[] = []
  for (let step = 0; step < 60; step++) {
    await time.passes(10 * SECOND)
    if (!phone.wifi.joined) offItsNetwork.push(engineHeard() !== 'none')
  }
  // Samples are taken just while the phone is off the device's Wi-Fi. A set of exactly false also
  // demands at least one sample, so a phone that never leaves fails the test.
  expect(new Set(offItsNetwork)).toEqual(new Set([false]))
})

test('no old name outlives the removal of its group', async () => {
  const { phone } = await inGroup()
  // The phone refuses, yet the name must be gone: removeGroup forgets it before it asks the phone.
  phone.wifiDirect.removeGroup = async () => refused('failed')
  await removeGroup()
  expect([group.name, group.passphrase]).toEqual(['', ''])
})

test('at its start the phone lets go of a group that the last run has left, and makes its own', async () => {
  const { phone, time } = await linkedDay({ engineDevice: false })
  await removeGroup()
  await initGroups()
  // Made on the phone directly, this group is unknown to the app, like one from an earlier run.
  // initGroups removes it after 1 s and makes its own after 12 s, so the checks come at 2 s and 13
  // s.
  void phone.wifiDirect.createGroup()
  await time.passes(2 * SECOND)
  expect(phone.wifiDirect.group).toBeUndefined()
  await time.passes(11 * SECOND)
  expect(phone.wifiDirect.group?.ssid).toBe(group.name)
})

test('a phone that comes off the device’s Wi-Fi before the device is in the group invites it anew', async () => {
  const { device, driver, phone, time } = await inGroup()
  await driver.goes(ON_DUTY)
  const elsewhere = done({ ssid: 'DIRECT-elsewhere', passphrase: 'x' })
  const invites = vi.spyOn(phone.wifiDirect, 'createGroup').mockResolvedValue(elsewhere)
  await removeGroup()
  device.dropsLink()
  // Stops at the first invitation, and after 60 s at the latest, so that the test can't hang.
  for (let tries = 0; tries < 60 && invites.mock.calls.length === 0; tries++) await time.passes(SECOND)
  await time.passes(2 * SECOND)
  phone.wifi.joined = ''
  // The second invitation must come within about 40 s of the first. Waiting out all 11 looks would
  // take 44 s, so this passes only if the wait ends as soon as the phone is off the device's
  // Wi-Fi.
  await time.passes(38 * SECOND)
  expect(invites).toHaveBeenCalledTimes(2)
})

test('one group at a time, and none on a tablet that can’t', async () => {
  const { phone, time } = await linkedDay({ engineDevice: false })
  await removeGroup()
  const asked = vi.spyOn(phone.wifiDirect, 'createGroup')
  expect(await Promise.all([createGroup(), createGroup()])).toEqual([true, false])
  expect(await createGroup()).toBe(false)
  await time.passes(11 * SECOND)
  await removeGroup()
  // The model is matched by a part of its name, so the added " 8" makes no difference.
  const details = { ...(await phone.device.details()), model: 'DL721-RB 8' }
  phone.device.details = async () => details
  expect(await createGroup()).toBe(false)
  // Of the four calls one reaches the phone: the next two are stopped by the group's state, the
  // last by the model.
  expect(asked).toHaveBeenCalledTimes(1)
})

test('an update of the device goes on without the link taking it up again', async () => {
  const { device, time } = await inGroup()
  // A start time marks the update as running. Without it the broken link would be taken up again,
  // as in the test of troubles above.
  firmware.updateBegunAt = Date.now()
  device.dropsLink()
  await time.passes(2 * MINUTE)
  expect(device.isHeard()).toBe(false)
})

test('no noise sticks the link, leads elsewhere or starts an update', async () => {
  const { device, time } = await inGroup()
  const noise = fc.array(
    fc.oneof(
      fc.string({ unit: 'binary' }),
      fc.constantFrom(
        'Data: ',
        'DEBUG: Station HAS IP ',
        '8.8.8',
        'evil.example',
        '\r\n',
        '\r',
        ',,,,1,',
        'Flash:',
      ),
    ),
  )
  // The fixed seed gives the same 60 samples in each run. They mix pieces of real device talk with
  // random text, so lines arrive cut short, joined or with a wrong address.
  for (const pieces of fc.sample(noise, { seed: 140, numRuns: 60 })) {
    device.says(pieces.join(''))
    await time.passes(SECOND)
  }
  await time.passes(2 * MINUTE)
  expect([isLinked(), deviceTalk.wifiDirectIP]).toEqual([true, '192.168.49.87'])
  expect(firmware.updateBegunAt).toBe(0)
})
