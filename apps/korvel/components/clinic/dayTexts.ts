import type { Day } from '@/apps/korvel/offline/clinic/records';
import type { KorvelLanguage } from '@/ui/language/languageSetting';

const written = (locale: string, options: Intl.DateTimeFormatOptions) => {
  const format = new Intl.DateTimeFormat(locale, { timeZone: 'Asia/Manila', ...options });
  return (day: Day) => format.format(new Date(`${day}T12:00:00+08:00`));
};

/** "Thu, Dec 24" */
export const shortDay = written('en-PH', { weekday: 'short', month: 'short', day: 'numeric' });

const whole = { weekday: 'long', month: 'long', day: 'numeric' } as const;
const long = { english: written('en-PH', whole), filipino: written('fil-PH', whole) };

/** "Thursday, December 24", "Huwebes, Disyembre 24" */
export const longDay = (day: Day, language: KorvelLanguage): string => long[language](day);
