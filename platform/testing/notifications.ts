import type {
  ForegroundPresentation,
  NotificationPermission,
  SystemNotification,
} from '@/platform/device/notifications.types';
import { onReset } from './reset';

export type {
  ForegroundPresentation,
  NotificationPermission,
  SystemNotification,
} from '@/platform/device/notifications.types';

let allowed: NotificationPermission = 'granted';
let shown = new Map<string, SystemNotification>();
let badge = 0;
let lastId = 0;

onReset(() => {
  allowed = 'granted';
  shown = new Map();
  badge = 0;
  lastId = 0;
});

export const permission = async (): Promise<NotificationPermission> => allowed;

export const requestPermission = permission;

export async function post(notification: SystemNotification): Promise<string | null> {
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
  setPermission(next: NotificationPermission): void {
    allowed = next;
  },
  shown: (): SystemNotification[] => [...shown.values()],
  badge: (): number => badge,
};
