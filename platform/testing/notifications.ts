/*
 * Plays the phone's notices in memory: a permission, the notices on show and the badge. Posting
 * depends on the permission held now, and asking replaces that with the answer a test has
 * prepared. Reset goes back to a permission already granted.
 */
import type {
  ForegroundPresentation,
  NotificationPermission,
  SystemNotification,
} from '@/platform/device/notifications.types';
import { testAppState } from './appState';
import { onReset } from './reset';

export type {
  ForegroundPresentation,
  NotificationPermission,
  SystemNotification,
} from '@/platform/device/notifications.types';

let allowed: NotificationPermission = 'granted';
let answer: NotificationPermission = 'granted';
let asked = 0;
let shown = new Map<string, SystemNotification>();
let badge = 0;
let lastId = 0;

onReset(() => {
  allowed = 'granted';
  answer = 'granted';
  asked = 0;
  shown = new Map();
  badge = 0;
  lastId = 0;
});

export const permission = async (): Promise<NotificationPermission> => allowed;

export async function requestPermission(): Promise<NotificationPermission> {
  asked += 1;
  // The question lies over the app.
  testAppState.set('background');
  // The answer takes effect while the app is in the background, so whatever reads the permission
  // on becoming active finds the new one.
  allowed = answer;
  testAppState.set('active');
  return allowed;
}

export async function post(notification: SystemNotification): Promise<string | null> {
  // Without permission nothing is shown and no number is used up.
  if (allowed !== 'granted') return null;
  lastId += 1;
  shown.set(`notification-${lastId}`, notification);
  return `notification-${lastId}`;
}

export async function dismiss(id: string): Promise<void> {
  shown.delete(id);
}

export async function setBadge(count: number): Promise<void> {
  badge = count;
}

export function presentInForeground(_presentation: ForegroundPresentation): void {}

export const testNotifications = {
  /** A phone whose owner has yet to say whether it may show notices. */
  askFirst(said: NotificationPermission): void {
    // Posting fails until requestPermission runs; only then does the prepared answer count.
    allowed = 'denied';
    answer = said;
  },
  asked: (): number => asked,
  shown: (): SystemNotification[] => [...shown.values()],
  badge: (): number => badge,
};
