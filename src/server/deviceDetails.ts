/*
 * Gathers what the phone tells about itself into one flat record.
 */
import { build } from '../core/build.ts'
import { phone } from '../platform/phone.ts'

export async function deviceDetails(): Promise<Record<string, unknown>> {
  const [details, sim] = await Promise.all([phone.device.details(), phone.device.sim()])
  const { uniqueId: uuid, ...rest } = details
  // A SIM that can't be read adds no fields.
  return { ProductName: build.fullProductName, ...rest, uuid, ...(sim === 'not readable' ? {} : sim) }
}
