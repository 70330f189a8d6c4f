export type HomeItem = { title: string; page: string }

/** What the home page offers beside the day's stops. */
export const HOME_ITEMS: HomeItem[] = [
  { title: 'Jobs', page: 'job' },
  { title: 'Map It', page: 'map' },
  { title: 'Picture', page: 'camera' },
]
