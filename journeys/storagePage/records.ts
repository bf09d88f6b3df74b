/*
 * Puts one JSON list, empty by default, and one kind of rows within reach of code outside the
 * page.
 */
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';

const records = {
  list: createJsonStore<string[]>({ key: 'story.list', defaults: () => [] }),
  rows: declareRecords({ name: 'story_rows', domains: [] }),
};

export type Records = typeof records;

Object.assign(globalThis, { records });
