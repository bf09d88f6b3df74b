import { notify } from '@/platform/device/dialogs';
import { canOpen, openLink } from '@/platform/page/links';

const HOST = 'm.me';

/** Makes an address of what people type: a name, with or without "@", or a link of some kind. */
function messengerUrl(profile: string): string {
  const typed = profile.trim();
  if (/^https?:\/\//i.test(typed)) return typed;
  return `https://${HOST}/${typed.replace(new RegExp(`^${HOST}/`, 'i'), '').replace(/^@/, '')}`;
}

export async function openMessenger(profile: string): Promise<void> {
  const url = messengerUrl(profile);
  if ((await canOpen(url)) && (await openLink(url))) return;
  await notify('Messenger link unavailable', 'Check the saved Messenger profile link, then try again.');
}
