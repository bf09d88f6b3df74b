const fullStore = /SQLITE_FULL|database( or disk)? is full|disk is full|storage.*(full|quota)|quota.*exceed/i;

function textOf(error: unknown): string {
  if (error instanceof Error) return error.message;
  return error === undefined || error === null ? '' : String(error);
}

/** True for a failure that says that the device, its disk or the browser's share of it has no room left. */
export function isStorageFullError(error: unknown): boolean {
  // A browser's refusal may come without any words.
  return (error as { name?: unknown } | null)?.name === 'QuotaExceededError' || fullStore.test(textOf(error));
}
