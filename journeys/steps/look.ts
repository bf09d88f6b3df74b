import type { Page } from 'playwright-core';

/**
 * Waits as long as people look at what has just come: a tap that follows sooner, where the last one was, is
 * taken for its second half.
 */
export const look = (page: Page): Promise<void> => page.waitForTimeout(500);
