import { longDayText } from '@/platform/values/timeTexts';
import type { PlenboDiscount, PlenboQuotationGroup } from './quotation';

// What the customer agrees to, the same on paper, in the picture and behind the link.

/** The name of lines that are about no machine: feeds, say, or a bag of nails. */
export const GENERAL_JOB = 'General Items / Services';

/** By what the machine of a job is told apart: "Honda", "WP-30", "S/N 77". */
export const machineOnPaper = ({ brand, model, serialNumber }: PlenboQuotationGroup): string[] =>
  [brand, model, serialNumber && `S/N ${serialNumber}`].flatMap((fact) => fact || []);

/** "Pump · WP-30 · S/N 77" */
export const nameOfJob = (group: PlenboQuotationGroup): string =>
  [group.name, ...machineOnPaper(group)].filter(Boolean).join(' · ');

/** What is said of a job as a whole: a label, where it has one, and its text. */
export const saidOfJob = ({
  repairDate,
  notes = '',
}: PlenboQuotationGroup): Array<[label: string, text: string]> => [
  ...(repairDate ? [['Repair date', longDayText(repairDate)] as [string, string]] : []),
  ...(notes.trim() ? [['', notes.trim()] as [string, string]] : []),
];

/** "10%", or so much money; undefined where nothing is taken off. */
export function discountSize(
  { type, value }: PlenboDiscount,
  money: (amount: number) => string,
): string | undefined {
  if (!type || value === 0) return undefined;
  return type === 'percent' ? `${value}%` : money(value);
}
