import { declaredPage } from './declaredPages';

/** Of pages that don't declare it themselves. */
const lines: Readonly<Partial<Record<string, string>>> = {
  '/korvel/transactions': 'Stacking the receipts…',
  '/korvel/stock-count': 'Counting every last sachet…',
  '/korvel/customers': 'Greeting the regulars…',
  '/korvel/loyalty': 'Counting loyalty points…',
  '/korvel/membership': 'Polishing the membership cards…',
  '/korvel/bills': 'Sorting the envelopes…',
  '/korvel/expenses': 'Counting the small change…',
  '/korvel/cash': 'Counting the drawer…',
  '/korvel/credit': 'Opening the utang notebook…',
  '/korvel/payroll': 'Computing the payday…',
  '/korvel/reports': 'Crunching the numbers…',
  '/korvel/timeline': 'Rewinding the day…',
  '/korvel/attendance': "Checking who's in…",
  '/korvel/accessories': 'Waking up the printer…',
  '/korvel/roles': 'Handing out the keys…',
  '/korvel/settings': 'Tightening the screws…',
  '/korvel/learning-center': 'Connecting support…',
  '/korvel/notifications': 'Checking the bulletin board…',
};

/** What is said while a page opens. */
export const loadingLineOf = (route: string): string =>
  declaredPage(route)?.opening ?? lines[route] ?? 'Setting things up…';
