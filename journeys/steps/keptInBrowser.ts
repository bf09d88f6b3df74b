import type { Page } from 'playwright-core';

/** Whether this text lies anywhere in what the browser keeps of the page, as its own tools would show it. */
export const isKeptInBrowser = (page: Page, text: string): Promise<boolean> =>
  page.evaluate(async (wanted) => {
    const kept: unknown[] = [{ ...localStorage }];
    for (const { name = '' } of await indexedDB.databases()) {
      const opening = indexedDB.open(name);
      await new Promise((resolve) => opening.addEventListener('success', resolve));
      for (const store of opening.result.objectStoreNames) {
        const reading = opening.result.transaction(store).objectStore(store).getAll();
        await new Promise((resolve) => reading.addEventListener('success', resolve));
        kept.push(...reading.result);
      }
      opening.result.close();
    }
    return kept.some((value) =>
      (value instanceof Uint8Array
        ? new TextDecoder('latin1').decode(value)
        : JSON.stringify(value)
      )?.includes(wanted),
    );
  }, text);
