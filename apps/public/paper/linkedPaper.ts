import type { PlenboQuotationTemplate } from '@/apps/korvel/offline/printing/paperRecords';
import { Refused } from '@/apps/public/kit/cloud';
import { parameter } from '@/apps/public/kit/Page';
import { say } from '@/apps/public/kit/say';

export type PaperTemplate = Pick<
  PlenboQuotationTemplate,
  | 'tradeName'
  | 'legalName'
  | 'address'
  | 'logoFileRef'
  | 'primaryColor'
  | 'defaultTerms'
  | 'paymentInstructions'
>;

/** What a link leads to: the paper as it was printed. */
export interface LinkedPaper<Snapshot> {
  number: string;
  date: string;
  amount: number;
  snapshot: Snapshot;
  template: PaperTemplate | null;
}

export const token = parameter('token').trim();
export const method = parameter('method') === 'qr' ? 'qr' : 'secure_link';

const amounts = new Intl.NumberFormat('en-PH', { minimumFractionDigits: 2, maximumFractionDigits: 2 });
export const php = (amount = 0): string => `PHP ${amounts.format(amount)}`;

const days = new Intl.DateTimeFormat('en-PH', { dateStyle: 'long' });
/** A day, or the day of a time; a text that is neither stays as it is. */
export function longDay(text: string | undefined): string {
  if (!text) return say('Not set');
  const time = new Date(text.length === 10 ? `${text}T00:00:00` : text);
  return Number.isNaN(time.getTime()) ? text : say(days.format(time));
}

/** The cloud's own sentence, where it gave one. */
export const reasonOf = (error: unknown, otherwise: string): string =>
  say((error instanceof Refused && error.message) || otherwise);
