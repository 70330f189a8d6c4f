export type Secrets = {
  get(key: string): Promise<string | undefined>
  /** All of them at once, or none. */
  set(secrets: Record<string, string>): Promise<void>
  remove(key: string): Promise<void>
}
