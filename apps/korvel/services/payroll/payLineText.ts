import { dayText } from '@/platform/values/businessDate';

export type Say = (english: string) => string;

/** The names that everybody uses. */
const KNOWN: ReadonlyArray<readonly [RegExp, string]> = [
  [/philhealth/i, 'PhilHealth'],
  [/pag.?ibig|hdmf/i, 'Pag-IBIG'],
  [/\bsss\b/i, 'SSS'],
  [/\bbir\b|withholding/i, 'Withholding Tax'],
];

export const isStaffMeal = ({ label }: { label: string }): boolean => /^staff (meal|food)\b/i.test(label);

/** "Staff meal · 2026-12-03" as people read it. What somebody typed stays as it is. */
export function payLineText(label: string, date: string | null | undefined, say: Say): string {
  if (/^\s*gov\s/i.test(label)) {
    const known = KNOWN.find(([form]) => form.test(label))?.[1];
    return say(
      known ??
        label
          .trim()
          .replace(/^gov\s+/i, '')
          .replace(/\s+employee share$/i, ''),
    );
  }
  return [...label.split(' · '), ...(date ? [date] : [])]
    .map((part) => say(/^\d{4}-\d\d-\d\d$/.test(part) ? dayText(part) : part))
    .join(' · ');
}
