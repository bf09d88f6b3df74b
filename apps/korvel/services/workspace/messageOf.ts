/** The text of a failure: the cloud client hands out plain records where others throw errors. */
export function messageOf(error: unknown): string {
  return typeof error === 'object' && error !== null && 'message' in error
    ? String(error.message)
    : String(error);
}
