/** A phone hands keys to the field with the focus alone. */
export const hearsScannersAnywhere = false;

/** Answers the way to stop. */
export const listenToScanner =
  (_onScan: (code: string) => void): (() => void) =>
  () =>
    undefined;
