export type NotificationPermission = 'granted' | 'denied' | 'undetermined' | 'not_available';

export interface SystemNotification {
  title: string;
  body: string;
  data?: Record<string, unknown>;
}

/** How a notification shows that arrives while the app is open. */
export interface ForegroundPresentation {
  banner: boolean;
  list: boolean;
  sound: boolean;
  badge: boolean;
}
