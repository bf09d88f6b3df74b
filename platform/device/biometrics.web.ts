/**
 * In a browser nobody is recognised: both answers are always false.
 */
export const isAvailable = async (): Promise<boolean> => false;

export const authenticate = async (_reason: string, _cancelLabel?: string): Promise<boolean> => false;
