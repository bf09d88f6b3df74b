import { openLink } from '@/platform/page/links';
import { type ComposeMail, type Mail, mailAddressOf } from './mail.types';

/** The native half of the composer is there only in an app that was built with it. */
async function openComposer({ to, subject, body, file }: Mail): Promise<boolean> {
  const { composeAsync, isAvailableAsync } = await import('expo-mail-composer');
  if (!(await isAvailableAsync())) return false;
  await composeAsync({
    subject,
    body,
    recipients: to ? [to] : undefined,
    attachments: file ? [file] : undefined,
  });
  return true;
}

export const composeMail: ComposeMail = async (mail) =>
  (await openComposer(mail).catch(() => false)) || (!mail.file && openLink(mailAddressOf(mail)));
