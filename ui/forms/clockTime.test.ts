/*
 * Checks that hour and minute fall back separately, and together when the form is wrong.
 */
import { clockParts } from './clockTime';

test.each([
  ['09:05', '09', '05'],
  ['25:30', '08', '30'],
  ['23:60', '23', '00'],
  ['24:00', '08', '00'],
  ['7:30', '08', '00'],
  ['12:34:56', '08', '00'],
  ['', '08', '00'],
])('"%s" opens at %s:%s', (value, hour, minute) => {
  expect(clockParts(value)).toEqual({ hour, minute });
});
