import { businessModuleLedgerStore } from '@/apps/korvel/offline/store/businessModuleLedgerStore';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { businessModuleStateStore } from '@/apps/korvel/offline/sync/businessModuleStateStore';

const records = {
  list: createJsonStore<string[]>({ key: 'story.list', defaults: () => [] }),
  ledger: businessModuleLedgerStore,
  states: businessModuleStateStore,
};

export type Records = typeof records;

Object.assign(globalThis, { records });
