/** How names and searches are compared: "PIÑA  Juice" is found as "pina juice". */
export const searchForm = (...texts: ReadonlyArray<string | undefined>): string =>
  texts
    .filter(Boolean)
    .join(' ')
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/\s+/g, ' ')
    .trim();

/** How facts are compared: "1.5 L" and "1.5l" are one size. */
export const factForm = (text: string | undefined): string => searchForm(text).replaceAll(' ', '');
