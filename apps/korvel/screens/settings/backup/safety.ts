import { timeText } from '@/apps/korvel/screens/files/fileTexts';
import { fillText } from '@/platform/values/filledText';
import type { KnownBackups } from './useBackups';

export type BackupAct = 'connect' | 'backup' | 'file' | 'login';

export interface Safety {
  isSafe: boolean;
  title: string;
  text: string;
  /** The act that makes the business safe, or keeps it so. */
  act: BackupAct;
}

const DAY = 24 * 60 * 60 * 1000;
const WEEK = 7 * DAY;

/** What the owner's drive has of the business, by the time of the last backup there. */
function safetyOfDrive(lastBackupAt: string): Safety {
  const age = Date.now() - Date.parse(lastBackupAt);
  const told = { days: Math.floor(age / DAY), time: timeText(lastBackupAt) };
  if (age >= WEEK) {
    return {
      isSafe: false,
      title: fillText('Your last backup is {days} days old', told),
      text: fillText('Nothing after {time} is in your Google Drive.', told),
      act: 'backup',
    };
  }
  const text =
    told.days === 0
      ? 'Last backup: {time}'
      : told.days === 1
        ? 'Last backup a day ago: {time}'
        : 'Last backup {days} days ago: {time}';
  return { isSafe: true, title: 'Your backup is in Google Drive', text: fillText(text, told), act: 'backup' };
}

/** First whether the business would be there again, were this device lost; then the one act that sees to it. */
export function safetyOf({ drive, isOnline, hasNoLogin, readiness, records }: KnownBackups): Safety {
  // On another device, a backup of a business in the cloud is only for whoever can sign in to it.
  if (hasNoLogin) {
    return {
      isSafe: false,
      title: 'Your business opens on this device alone',
      text: 'If it is lost, no backup opens on another one. Add an email and a password first: they bring everything back.',
      act: 'login',
    };
  }
  const { status, lastBackupAt } = readiness;
  if (drive === 'connected') {
    return status === 'safe' && lastBackupAt
      ? safetyOfDrive(lastBackupAt)
      : {
          isSafe: false,
          title: 'Nothing in Google Drive yet',
          text: 'The first backup sends everything. Later ones send what has changed.',
          act: 'backup',
        };
  }
  const saved = records.find(({ savedAt }) => savedAt)?.savedAt;
  if (saved && Date.now() - Date.parse(saved) < WEEK) {
    return {
      isSafe: true,
      title: 'You have a backup file',
      text: fillText('Saved {time}. Keep it away from this device.', { time: timeText(saved) }),
      act: drive === 'not_connected' ? 'connect' : 'file',
    };
  }
  const title = isOnline ? 'No backup of your own yet' : 'No backup outside this device';
  if (drive === 'not_connected') {
    return {
      isSafe: false,
      title,
      text: 'Connect your own Google Drive: everything can be brought back when this device is lost or breaks.',
      act: 'connect',
    };
  }
  return {
    isSafe: false,
    title,
    text: isOnline
      ? 'Your records are in your online account, too. A file of your own brings them back without it, except wages and addresses.'
      : 'Save a file and keep it elsewhere: it brings everything back when this device is lost or breaks.',
    act: 'file',
  };
}
