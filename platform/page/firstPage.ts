/** Only browsers have addresses, and a history of their own. */
export function useFirstPage(): void {}
