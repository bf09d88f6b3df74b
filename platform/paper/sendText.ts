import { copyText } from '@/platform/device/clipboard';
import { notify } from '@/platform/device/dialogs';
import type { SharedText } from './share';
import { shareText } from './share';

/** Hands a text to another app, or where none takes it, to whoever pastes it there. */
export async function sendText(content: SharedText): Promise<void> {
  const result = await shareText(content).catch(() => 'not_available');
  if (result !== 'not_available') return;
  const isCopied = await copyText([content.text, content.url].filter(Boolean).join('\n\n'));
  await notify(isCopied ? 'Copied. Paste it into a message.' : 'This device could not share or copy it.');
}
