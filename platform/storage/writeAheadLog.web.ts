/**
 * The tabs of a browser share no memory, which such a log needs: a second tab could not open the file. Its commits are
 * fully synced without one.
 */
export const keepWriteAheadLog = async (_database: unknown): Promise<void> => undefined;
