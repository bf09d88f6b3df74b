import { shareGeneratedFile } from '@/apps/korvel/services/printing/documents/shareGeneratedFile';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { openLink } from '@/platform/page/links';
import { htmlToPdf } from '@/platform/paper/print';
import { cacheDirectory, info, readBytes, remove, writeBytes } from '@/platform/storage/files';

/** In the cache, where `forgetCopies` finds it at the next start. */
export async function createClinicPdf(name: string, html: string): Promise<string | null> {
  const printed = await htmlToPdf(html);
  if (!printed) return null;
  const base = name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 80);
  const file = `${await cacheDirectory()}clinic/${base || 'clinic-document'}.pdf`;
  await writeBytes(file, await readBytes(printed));
  await remove(printed);
  return file;
}

export const shareClinicFile = (
  uri: string,
  title: string,
  mimeType: 'application/pdf' | 'image/png' = 'application/pdf',
): Promise<void> =>
  shareGeneratedFile({
    ...{ uri, mimeType, title: `Share ${title} to Messenger` },
    fileName: `${title}.${mimeType === 'image/png' ? 'png' : 'pdf'}`,
  });

export interface ClinicMail {
  to?: string;
  subject: string;
}

/**
 * Stand-in: the device's mail app takes a file only from the share sheet, so the recipient is chosen there. With a mail composer the
 * mail opens with recipient, subject and file.
 */
export async function emailClinicFile(uri: string | undefined, { subject }: ClinicMail): Promise<void> {
  if (!uri)
    throw new UserActionError('The document file was not generated. Create it again before emailing.');
  if (!uri.startsWith('data:') && !(await info(uri)).exists) {
    throw new UserActionError(
      'The generated document file is no longer on this device. Create it again before emailing.',
    );
  }
  const isPicture = /\.png$|^data:image\/png/.test(uri);
  const mimeType = isPicture ? ('image/png' as const) : ('application/pdf' as const);
  await shareGeneratedFile({
    uri,
    mimeType,
    title: subject,
    fileName: `${subject}.${isPicture ? 'png' : 'pdf'}`,
  });
}

/** A notice alone: no result goes by SMS. */
export async function openClinicSms(phone: string | undefined, name: string): Promise<void> {
  const number = phone?.replace(/[^\d+]/g, '');
  if (!number) throw new UserActionError('Add a phone number to the patient first.');
  const message = `Hello ${name}, your clinic results are ready. Please contact the clinic for secure release.`;
  await openLink(`sms:${number}?body=${encodeURIComponent(message)}`);
}
