import { toDateOnly, today } from '@/ui/forms/calendarDates';
import { CAR } from './demoData';
import type { TransactionType } from './plannerRecords';

export interface ParsedVoiceTransaction {
  type: TransactionType;
  /** 0 when the sentence names none. */
  amount: number;
  /** A category's name. */
  category: string;
  date: string;
  account?: 'GCash';
  description: string;
}

/** The first that finds one of its words decides: "paid 20 for gas" is about gas. */
const meanings: ReadonlyArray<{ words: readonly string[]; category: string; type: TransactionType }> = [
  { words: ['diesel', 'gas', 'fuel'], category: 'Diesel', type: 'expense' },
  { words: ['salary', 'received', 'income'], category: 'Salary', type: 'income' },
  {
    words: ['loan', CAR.make.toLowerCase(), CAR.model.toLowerCase(), 'paid'],
    category: 'Loan Payment',
    type: 'loan_payment',
  },
  { words: ['parents', 'family'], category: 'Family Support', type: 'expense' },
];

/** Reads a spoken or typed sentence, such as "Spent 350 pesos on diesel today.". */
export function parseVoiceTransactionMock(description: string): ParsedVoiceTransaction {
  const text = description.toLowerCase();
  const [amount = '0'] = /\d[\d,]*(\.\d{1,2})?/.exec(text) ?? [];
  const { category, type } = meanings.find(({ words }) => words.some((word) => text.includes(word))) ?? {
    category: 'Other',
    type: 'expense',
  };
  return {
    type,
    category,
    description,
    amount: Number(amount.replaceAll(',', '')),
    date: toDateOnly(today()),
    account: text.includes('gcash') ? 'GCash' : undefined,
  };
}
