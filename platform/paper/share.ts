import { isAvailableAsync, shareAsync } from 'expo-sharing';
import { Platform, Share } from 'react-native';
import type { SharedFile, SharedText, ShareResult } from './share.types';

export type { SharedFile, SharedText, ShareResult } from './share.types';

export async function shareFile({ uri, mimeType, title }: SharedFile): Promise<ShareResult> {
  if (!(await isAvailableAsync())) return 'not_available';
  await shareAsync(uri, { mimeType, dialogTitle: title });
  return 'shared';
}

export async function shareText({ text = '', url, title }: SharedText): Promise<ShareResult> {
  // Android's sheet takes one text; an address of its own is for iOS alone.
  const content =
    Platform.OS === 'ios' && url
      ? { message: text, url, title }
      : { message: [text, url].filter(Boolean).join('\n'), title };
  const { action } = await Share.share(content);
  return action === Share.dismissedAction ? 'dismissed' : 'shared';
}
