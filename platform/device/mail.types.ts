/** A mail that the person looks at and sends themselves. */
export interface Mail {
  to?: string;
  subject: string;
  body?: string;
  /** A file of this device that goes along. */
  file?: string;
}

/** False where no mail app can take it as it is. */
export type ComposeMail = (mail: Mail) => Promise<boolean>;

/** Words alone: an address carries no file. */
export const mailAddressOf = ({ to = '', subject, body = '' }: Mail): string =>
  `mailto:${encodeURIComponent(to)}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`;
