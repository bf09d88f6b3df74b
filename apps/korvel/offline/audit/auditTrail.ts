import { notOfBranch } from '@/apps/korvel/offline/store/branchOwned';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import { registerStore } from '@/apps/korvel/offline/store/storeRegistry';
import type { AuditEvent } from './records';

/** Gives the same result when it is applied again to a trail that has it already. */
type Change = (events: AuditEvent[]) => AuditEvent[];

const MAX_EVENTS = 5000;
const WRITE_DELAY_MS = 400;

const store = createJsonStore<AuditEvent[]>({
  key: 'korvel.mutation_audit.v1',
  defaults: () => [],
  normalize: (stored) => (Array.isArray(stored) ? stored : []),
  withoutBranch: (events, branch) => events.filter(notOfBranch(branch)),
});

/** Changes that are not stored yet, to be applied to whatever the trail holds by then. */
let waiting: Change[] = [];
let view: { stored: AuditEvent[]; events: AuditEvent[] } | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

const apply = (changes: readonly Change[], events: AuditEvent[]) =>
  changes.reduce((current, change) => change(current), events).slice(0, MAX_EVENTS);

async function write() {
  clearTimeout(timer);
  timer = undefined;
  const written = waiting;
  if (written.length === 0) return;
  await store.update((events) => apply(written, events));
  waiting = waiting.filter((change) => !written.includes(change));
}

/** What is stored and what waits, as one list. */
function current(stored: AuditEvent[]): AuditEvent[] {
  if (view?.stored !== stored) view = { stored, events: apply(waiting, stored) };
  return view.events;
}

/** A trail that cannot be read counts as empty here; nothing is written over what it holds. */
async function read(): Promise<AuditEvent[]> {
  const stored = await store.load().catch((): AuditEvent[] => []);
  return store.peek() ?? stored;
}

function change(stored: AuditEvent[], next: Change) {
  view = { stored, events: apply([next], current(stored)) };
  waiting.push(next);
  // What could not be stored goes with the next write.
  timer ??= setTimeout(() => write().catch(() => undefined), WRITE_DELAY_MS);
}

/** The newest events of this device, newest first. However many are added, it is written once in a while. */
export const auditTrail = {
  read: async (): Promise<AuditEvent[]> => current(await read()),

  /** For those who would draw conclusions from an empty trail: rejects when the device cannot read it. */
  readForCertain: async (): Promise<AuditEvent[]> => current(await store.load()),

  /** Answers the event that the trail holds under this id: the given one, unless it was there before. */
  async add(event: AuditEvent): Promise<AuditEvent> {
    const stored = await read();
    const known = current(stored).find(({ id }) => id === event.id);
    if (known) return known;
    change(stored, (events) => [event, ...events.filter(({ id }) => id !== event.id)]);
    return event;
  },

  async update(next: Change): Promise<void> {
    change(await read(), next);
  },
};

registerStore({
  name: 'audit-trail-waiting',
  async empty(branch) {
    await auditTrail.update((events) => (branch ? events.filter(notOfBranch(branch)) : []));
    await write();
  },
  forget() {
    clearTimeout(timer);
    timer = undefined;
    waiting = [];
    view = undefined;
  },
});
