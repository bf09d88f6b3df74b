import type { PermissionKey } from '@/apps/korvel/offline/session/permissionKeys';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { Reminder } from './reminder';

/** In a file `…Reminders.ts` beside its domain it is found by itself. */
export interface ReminderSource {
  /** Any one of these rights. */
  for: readonly PermissionKey[];
  list(branch: BranchScope): Promise<Reminder[]>;
}

const found = require.context('..', true, /\/\w+Reminders\.ts$/);

const sources = found
  .keys()
  .sort()
  .flatMap((file) => Object.values(found(file) as Record<string, ReminderSource>));

const TONES: ReadonlyArray<Reminder['tone']> = ['danger', 'warning', 'info'];

/** What is late comes first. A source that can't be read hides no other. */
export async function listReminders(branch: BranchScope, rights: readonly string[]): Promise<Reminder[]> {
  const own = sources.filter((source) => source.for.some((right) => rights.includes(right)));
  const lists = await Promise.all(own.map((source) => source.list(branch).catch(() => [])));
  return lists.flat().sort((a, b) => TONES.indexOf(a.tone) - TONES.indexOf(b.tone));
}
