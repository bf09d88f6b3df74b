/*
 * Stores pages under the key of file name and page index.
 */
import { openObjectStore } from './indexedDb';

/** The engine's files, page by page. */
export const pages = openObjectStore('korvel-databases', 'pages');

/**
 * Infinity sorts after every index, so no later page is missed.
 */
export const pageRange = (name: string, first: number): IDBKeyRange =>
  IDBKeyRange.bound([name, first], [name, Number.POSITIVE_INFINITY]);

export const deletePages = (name: string): Promise<void> =>
  pages.write((store) => {
    store.delete(pageRange(name, 0));
  });
