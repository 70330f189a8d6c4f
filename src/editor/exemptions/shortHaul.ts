import { notBuilt } from '../../core/notBuilt.ts'

/** Sets or clears the shown day's 16-hour exception. */
export async function setShortHaul16(_value: 'S' | ''): Promise<void> {
  notBuilt('setShortHaul16')
}

/** The list of reporting locations, once the air-mile exemption is switched on. */
export async function goToShortHaulSourceList(): Promise<void> {
  notBuilt('goToShortHaulSourceList')
}
