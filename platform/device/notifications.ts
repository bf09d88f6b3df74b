/*
 * Passes permission, showing, dismissing and the badge count on to expo-notifications, in the
 * app's own shapes. The id that post answers is the one dismiss takes.
 */
import * as Notifications from 'expo-notifications';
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

/**
 * Only reads the status; the user is asked by requestPermission.
 */
export async function permission(): Promise<NotificationPermission> {
  return (await Notifications.getPermissionsAsync()).status;
}

export async function requestPermission(): Promise<NotificationPermission> {
  return (await Notifications.requestPermissionsAsync()).status;
}

/** Shows it at once; answers the id with which to dismiss it, or null where nothing was shown. */
export async function post({ title, body, data }: SystemNotification): Promise<string | null> {
  // The null trigger is what makes it immediate.
  return Notifications.scheduleNotificationAsync({ content: { title, body, data }, trigger: null });
}

export function dismiss(id: string): Promise<void> {
  return Notifications.dismissNotificationAsync(id);
}

export async function setBadge(count: number): Promise<void> {
  // The library answers whether the badge could be set; that answer is dropped here.
  await Notifications.setBadgeCountAsync(count);
}

export function presentInForeground({ banner, list, sound, badge }: ForegroundPresentation): void {
  // There is one handler for the whole app, so a later call replaces what an earlier one chose.
  Notifications.setNotificationHandler({
    handleNotification: async () => ({
      shouldShowBanner: banner,
      shouldShowList: list,
      shouldPlaySound: sound,
      shouldSetBadge: badge,
    }),
  });
}
