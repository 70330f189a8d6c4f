export type Secrets = {
  get(key: string): Promise<string | undefined>
  /** Stores all of them, or none. */
  set(secrets: Record<string, string>): Promise<void>
  remove(key: string): Promise<void>
}
