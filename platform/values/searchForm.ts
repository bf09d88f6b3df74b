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

/** Whether some texts hold each word that is looked for: "cruz ana" finds Ana dela Cruz. */
export function isFoundIn(texts: ReadonlyArray<string | undefined>, typed: string): boolean {
  const said = searchForm(...texts);
  return searchForm(typed)
    .split(' ')
    .every((word) => said.includes(word));
}
