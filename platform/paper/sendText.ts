import { copyText } from '@/platform/device/clipboard';
import { notify } from '@/platform/device/dialogs';
import type { SharedText, ShareResult } from './share';
import { shareText } from './share';

/** Hands a text to another app, or where none takes it, to whoever pastes it there. */
export async function sendText(content: SharedText): Promise<ShareResult> {
  const result = await shareText(content).catch(() => 'not_available' as const);
  if (result !== 'not_available') return result;
  const isCopied = await copyText([content.text, content.url].filter(Boolean).join('\n\n'));
  await notify(isCopied ? 'Copied. Paste it into a message.' : 'This device could not share or copy it.');
  return result;
}
