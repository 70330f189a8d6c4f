import { test } from 'vitest'
import { type Case, expectCase } from '../testing/story.ts'

/** 12 hours of work a day, from midnight on. */
const days = (count: number) => 'on 2, drive 5, off 1, drive 5, off 11, '.repeat(count)

const SIXTY = { cycle: { us: 1, canadian: 3 } }
const TEXAS = { cycle: { us: 7, canadian: 3 } }

const US: Case[] = [
  {
    driver: 'has worked for 4 hours since a full rest',
    log: 'off 30, drive 3, on 1',
    left: '8:00 10:00 66:00',
  },
  { driver: 'drives exactly 11 hours', log: 'off 30, drive 7, off 0:30, drive 4', left: '0:00 2:30 59:00' },
  {
    driver: 'drives half an hour more than 11',
    log: 'off 30, drive 7, off 0:30, drive 4:30',
    finds: ['11 Hour Driving Violation at 5:30 PM - US'],
  },
  {
    driver: 'drives on over midnight, beyond the limit',
    log: 'off 36, drive 7, off 0:30, drive 6:30',
    finds: ['11 Hour Driving Violation at 00:00 AM - US'],
  },
  {
    driver: 'rests for 10 hours after too much driving',
    log: 'off 24, drive 6, off 1, drive 6, off 10',
    finds: ['11 Hour Driving Violation at 12:00 PM - US'],
    left: '11:00 14:00 58:00',
  },
  {
    driver: 'drives after the 14th hour',
    log: 'off 30, on 3, drive 4, off 3, drive 4:30',
    finds: ['14 Hour Shift Violation at 8:00 PM - US'],
    left: '0:00 0:00 58:30',
  },
  {
    driver: 'pauses for 29 minutes in more than 8 hours of driving',
    log: 'off 30, drive 4, off 0:29, drive 4:15',
    finds: ['30 Minute Break Violation at 2:29 PM - US'],
  },
  {
    driver: 'drives on past midnight without the break',
    log: 'off 39, drive 10',
    finds: ['30 Minute Break Violation at 00:00 AM - US'],
  },
  { driver: 'takes the missed break at midnight', log: 'off 39, drive 8:50, off 0:30, drive 1' },
  {
    driver: 'drives after the 16th hour in California',
    log: 'off 30, on 9, drive 7:30',
    rules: { cycle: { us: 4, canadian: 3 } },
    finds: ['16 Hour Shift Violation at 10:00 PM - US'],
  },
  { driver: 'unloads for 30 minutes, which is a break', log: 'off 30, drive 4, on 0:30, drive 4:15' },
  {
    driver: 'unloads for 30 minutes before the rules of 2020',
    log: 'off 30, drive 4, on 0:30, drive 4:15',
    rules: { newRulesFrom: Number.MAX_SAFE_INTEGER },
    finds: ['30 Minute Break Violation at 2:00 PM - US'],
  },
  {
    driver: 'has worked 60 hours in 7 days',
    log: `off 24, ${days(5)}drive 1`,
    rules: SIXTY,
    finds: ['60 Hour Week Violation at 00:00 AM, 61.00 hrs - US'],
  },
  {
    driver: 'restarts the cycle with 34 hours',
    log: `off 24, ${days(5)}off 23, drive 1`,
    rules: SIXTY,
    left: '10:00 13:00 59:00',
  },
  {
    driver: 'rests one minute too little for a restart',
    log: `off 24, ${days(5)}off 22:59, drive 1`,
    rules: SIXTY,
    finds: ['60 Hour Week Violation at 10:59 PM, 61.00 hrs - US'],
  },
  {
    driver: 'goes on after the 70th hour in 8 days, on duty, then driving',
    log: `off 24, ${days(5)}on 10:30, drive 1, drive 0:30, off 10`,
    finds: ['70 Hour Week Violation at 10:30 AM, 72.00 hrs - US'],
  },
  {
    driver: 'works by the rules of Texas',
    log: 'off 30, drive 6, on 0:30, drive 6:30, on 2, drive 0:30',
    rules: TEXAS,
    finds: ['15 Hour Shift Violation at 9:00 PM - US', '12 Hour Driving Violation at 6:30 PM - US'],
  },
  {
    driver: 'carries passengers, whose shift stands still while he rests',
    log: 'off 30, drive 4, off 5, drive 5, on 5',
    rules: { passengerCarrying: true },
    left: '1:00 1:00 56:00',
  },
  {
    driver: 'takes the break over midnight',
    log: 'off 16, drive 7:45, off 0:30, drive 3:15',
    left: '0:00 2:30 59:00',
  },
  {
    driver: 'counts on no restart, however long the rest',
    log: `off 24, ${days(5)}off 40, drive 1`,
    rules: { ...SIXTY, restart: { us: 0, canadian: 0 } },
    finds: ['60 Hour Week Violation at 4:00 PM, 61.00 hrs - US'],
  },
]

test.each(US)('a driver $driver', expectCase)
