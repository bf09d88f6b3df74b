// Stand-in: there is no notification feed yet, so none is ever out of date.
export const notificationService = {
  /** Drops the cached feed, so that the next read derives it afresh. */
  invalidate(): void {},
};
