import { dayText } from '@/apps/korvel/services/remittance/remittanceDocuments';

/** "Staff meal · 2026-12-03" as people read it. What somebody typed stays as it is. */
export const payLineText = (label: string, date: string | null | undefined, say: (text: string) => string) =>
  [...label.split(' · '), ...(date ? [date] : [])]
    .map((part) => (/^\d{4}-\d\d-\d\d$/.test(part) ? dayText(part) : say(part)))
    .join(' · ');
