export interface SelectOption {
  /** Unique in its list. */
  key: string;
  label: string;
  description?: string;
  /** Somebody has typed the label: it is read as it stands. */
  isName?: boolean;
}

/** The options that contain the search text in one piece, label and description read as one line. */
export function filterOptions(options: readonly SelectOption[], search: string): readonly SelectOption[] {
  const query = search.trim().toLocaleLowerCase();
  if (!query) return options;
  return options.filter(({ label, description }) =>
    `${label} ${description ?? ''}`.toLocaleLowerCase().includes(query),
  );
}

export function shouldUseOptionDropdown(optionCount: number): boolean {
  return optionCount > 0;
}
