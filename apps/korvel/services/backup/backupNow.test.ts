import { readableSyncError } from './backupNow';

const withoutWords = Object.assign(new Error(''), { name: 'QuotaExceededError' });

test.each([
  [new Error('Drive upload failed: storageQuotaExceeded'), /^Google Drive does not have enough/],
  [new Error('database or disk is full'), /^This device does not have enough/],
  [withoutWords, /^This device does not have enough/],
  [new Error('NOT_CONNECTED'), /^Google Drive is not connected/],
  [new TypeError('Failed to fetch'), /^The cloud sync could not reach the server/],
  [new Error('BACKUP_CHECKSUM_MISMATCH:1'), /^The backup could not be completed on this device/],
  ['anything', /^The backup could not be completed\. /],
])('failure %# is told in words that help', (error, text) => {
  expect(readableSyncError(error)).toMatch(text);
});
