/*
 * Answers the notification calls without showing anything: permission is 'not_available' whether
 * it is read or requested, a post resolves to null instead of a string, and dismissing or setting
 * a badge does nothing.
 */
import type {
  ForegroundPresentation,
  NotificationPermission,
  SystemNotification,
} from './notifications.types';

export type {
  ForegroundPresentation,
  NotificationPermission,
  SystemNotification,
} from './notifications.types';

export const permission = async (): Promise<NotificationPermission> => 'not_available';

export const requestPermission = permission;

export const post = async (_notification: SystemNotification): Promise<string | null> => null;

export const dismiss = async (_id: string): Promise<void> => undefined;

export const setBadge = async (_count: number): Promise<void> => undefined;

export const presentInForeground = (_presentation: ForegroundPresentation): void => undefined;
