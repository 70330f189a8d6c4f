/** The result of something that can fail without a fault in the program, as without a network. The caller has an answer to each `why`. */
export type Tried<Value, Reason extends string> =
  { ok: true; value: Value } | { ok: false; why: Reason; detail?: string }

export const done = <Value>(value: Value) => ({ ok: true, value }) as const
export const refused = <Reason extends string>(why: Reason, detail?: string) =>
  ({ ok: false, why, detail }) as const
