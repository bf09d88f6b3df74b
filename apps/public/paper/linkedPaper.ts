import type { PlenboQuotationTemplate } from '@/apps/korvel/offline/printing/paperRecords';
import { NoAnswer, Refused } from '@/apps/public/kit/cloud';
import { parameter } from '@/apps/public/kit/Page';
import { say } from '@/apps/public/kit/say';
import { longDayText } from '@/platform/values/timeTexts';

export type PaperTemplate = Pick<
  PlenboQuotationTemplate,
  | 'tradeName'
  | 'legalName'
  | 'address'
  | 'contact'
  | 'fieldVisibility'
  | 'logoFileRef'
  | 'primaryColor'
  | 'defaultTerms'
  | 'paymentInstructions'
>;

/** The paper that a link leads to, as it was printed. */
export interface LinkedPaper<Snapshot> {
  number: string;
  date: string;
  amount: number;
  snapshot: Snapshot;
  template: PaperTemplate | null;
  shop?: ShopContact;
}

/** Whom to ask: as it stands on the shop's receipts. */
export interface ShopContact {
  businessName: string;
  phone: string | null;
  address: string | null;
}

/** A link that led somewhere, until its time was over or somebody ended it. */
export interface EndedLink {
  ended: ShopContact;
}

export const token = parameter('token').trim();
export const method = parameter('method') === 'qr' ? 'qr' : 'secure_link';

const amounts = new Intl.NumberFormat('en-PH', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
export const php = (amount = 0): string =>
  `${amount < 0 ? '−' : ''}PHP\u00a0${amounts.format(Math.abs(amount))}`;

/** A day, or the day of a time; a text that is neither stays as it is. */
export const longDay = (text: string | undefined): string => say(text ? longDayText(text) : 'Not set');

/** The cloud's own sentence, where it gave one. A line that is down says nothing about the link. */
export const reasonOf = (error: unknown, otherwise: string): string =>
  error instanceof NoAnswer
    ? say('No answer came. Check your connection, and try again.')
    : say((error instanceof Refused && error.message) || otherwise);
