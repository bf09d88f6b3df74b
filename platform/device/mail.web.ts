/*
 * Opens a mail address for words alone; a mail with a file answers false before any link opens.
 */
import { openLink } from '@/platform/page/links';
import { type ComposeMail, mailAddressOf } from './mail.types';

export const composeMail: ComposeMail = async (mail) => !mail.file && openLink(mailAddressOf(mail));
