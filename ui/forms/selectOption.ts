import { isFoundIn } from '@/platform/values/searchForm';

export interface SelectOption {
  /** Unique in its list. */
  key: string;
  label: string;
  description?: string;
  /** Somebody has typed the label: it is read as it stands. */
  isName?: boolean;
}

/** The options whose label and description hold each word of the search, as the lists do. */
export const filterOptions = (options: readonly SelectOption[], search: string): readonly SelectOption[] =>
  options.filter(({ label, description }) => isFoundIn([label, description], search));

export function shouldUseOptionDropdown(optionCount: number): boolean {
  return optionCount > 0;
}
