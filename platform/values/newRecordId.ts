import { randomBytes } from '@/platform/values/crypto';

const TIME_DIGITS = 12;

/**
 * An id that begins with the time, for records that a busy day makes by thousands: the newest lie side by side in the file's
 * indexes, where random ones would touch pages all over years of them. For secrets `newUuid` is right.
 */
export function newRecordId(): string {
  const time = Date.now().toString(16).padStart(TIME_DIGITS, '0');
  const random = Array.from(randomBytes(10), (byte) => byte.toString(16).padStart(2, '0')).join('');
  const variant = '89ab'[Number.parseInt(random.charAt(4), 16) % 4];
  return [
    time.slice(0, 8),
    time.slice(8),
    `7${random.slice(1, 4)}`,
    `${variant}${random.slice(5, 8)}`,
    random.slice(8),
  ].join('-');
}
