import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';
import { businessModuleStateStore } from '@/apps/korvel/offline/sync/businessModuleStateStore';

const records = {
  list: createJsonStore<string[]>({ key: 'story.list', defaults: () => [] }),
  rows: declareRecords({ name: 'story_rows', domains: [] }),
  states: businessModuleStateStore,
};

export type Records = typeof records;

Object.assign(globalThis, { records });
