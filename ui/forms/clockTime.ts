const clockTimePattern = /^(\d{2}):(\d{2})$/;

const twoDigits = (value: number): string => String(value).padStart(2, '0');

export const hours = Array.from({ length: 24 }, (_, hour) => twoDigits(hour));
export const minutes = Array.from({ length: 60 }, (_, minute) => twoDigits(minute));

/** Hour and minute of "HH:MM", each judged by itself; 08 and 00 stand in for what is no time. */
export function clockParts(value: string): { hour: string; minute: string } {
  const [, hour = '', minute = ''] = clockTimePattern.exec(value) ?? [];
  return { hour: hours.includes(hour) ? hour : '08', minute: minutes.includes(minute) ? minute : '00' };
}
