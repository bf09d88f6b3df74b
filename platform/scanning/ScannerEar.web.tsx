/** A browser's page hears scanners by itself. */
export const ScannerEar = () => null;

export const restOnScanner = (): void => undefined;
