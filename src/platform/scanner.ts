export type Scanner = { scan(): Promise<{ code: string } | 'cancelled'> }
