import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { isCloudWorkspaceScope } from '@/apps/korvel/offline/sync/cloudScope';
import { settingsAuditService } from '@/apps/korvel/services/audit/settingsAuditService';
import {
  type FileChoices,
  type FileResult,
  issueText,
  type Saving,
} from '@/apps/korvel/services/imports/fileImport';
import type { FileCells, FileLine } from '@/apps/korvel/services/imports/understandTable';
import { pairingLine } from '@/apps/korvel/services/pairing/pairing';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { sha256Hex } from '@/platform/values/crypto';
import { setupImport } from './setupImport';
import { onlyKnownColumns, type SetupRows, type SetupScope, type SetupWorkbook } from './setupWorkbook';

// Somebody who sets up shops prepares the workbook, and the owner's device writes it once the owner has looked at it: nobody else gets
// to write to a branch, and one import is as good as the other.

const OFFLINE = 'Connect to the internet once to use secure developer import.';

const line = pairingLine({
  functionName: 'korvel-setup-import',
  offline: OFFLINE,
  tooLate: OFFLINE,
  sentences: [
    [/^setup_code_invalid/, 'This code is wrong or has expired. Ask the owner for a new one.'],
    [/^setup_code_already/, 'This code has been used already. Ask the owner for a new one.'],
    [/^too_many_wrong/, 'Too many wrong codes. Try again in an hour.'],
    [/^setup_workbook_too_large/, 'Send up to 5,000 rows at a time.'],
    [/^setup_workbook_empty/, 'Nothing in it could be read.'],
    [/^not_authenticated/, 'Log in again to use this import.'],
    [/^service_unavailable/, 'Secure setup import is unavailable.'],
  ],
});

/** A business that never left its device has no owner whom the cloud knows. */
async function askAsOwner<Answer>(branch: BranchScope, body: object, ms?: number): Promise<Answer> {
  const { businessId, branchId } = branch;
  if (!isCloudWorkspaceScope(businessId, branchId)) throw new UserActionError(OFFLINE);
  return line.call<Answer>({ ...body, businessId, branchId }, ms);
}

export interface SetupImportGrant {
  token: string;
  expires_at: string;
}

/** The result as the cloud keeps it. */
interface ToldResult {
  added: number;
  updated: number;
  issues: string[];
}

export interface SetupImportBatch {
  id: string;
  source_filename: string;
  status: 'awaiting_owner_approval' | 'importing' | 'imported' | 'rejected' | (string & {});
  sent_at: string;
  validation_summary: { counts: Partial<Record<SetupScope, number>>; errors: string[] };
  result?: ToldResult;
}

/** Whose code somebody has, and what they may send with it. */
export interface OpenedSetupCode {
  businessName: string;
  branchName: string;
  scopes: SetupScope[];
}

/** The lines of each sheet as their cells, and where they stood. */
type Rows = Partial<Record<SetupScope, FileCells[]>>;

const cellsOf = ({ sheet = '', row, cells }: FileLine): FileCells => ({ ...cells, sheet, row: String(row) });

/** The imports know more columns than the owner is shown before they decide, and more ways to write them. */
function filled(sent: Rows | null): SetupRows {
  const linesOf = (scope: SetupScope) =>
    (sent?.[scope] ?? []).map(
      (cells, index): FileLine => ({
        ...(cells.sheet && { sheet: String(cells.sheet) }),
        row: Number(cells.row) || index + 2,
        cells: onlyKnownColumns(scope, cells),
      }),
    );
  return {
    catalogue: linesOf('catalogue'),
    customers: linesOf('customers'),
    employees: linesOf('employees'),
    payroll: linesOf('payroll'),
  };
}

const PARTS: ReadonlyArray<readonly SetupScope[]> = [['catalogue'], ['customers'], ['employees', 'payroll']];

interface Written extends ToldResult {
  parts: number;
  /** The owner's answers: they hold for the rest, too. */
  choices?: FileChoices;
}

/**
 * How far this device is with what was approved. Goods that were counted in by an import and sold since would be counted in again if it
 * began anew.
 */
const written = createJsonStore<Readonly<Record<string, Written>>>({
  key: 'korvel.setupImport.written.v1',
  owner: 'installation',
  defaults: () => ({}),
});

async function finish(
  branch: BranchScope,
  batchId: string,
  { parts: _, choices: __, ...result }: Written,
): Promise<void> {
  await askAsOwner(branch, { action: 'finish', batchId, result });
  await written.update(({ [batchId]: _done, ...others }) => others);
}

export const setupImportService = {
  async createGrant(branch: BranchScope, scopes: readonly SetupScope[]): Promise<SetupImportGrant> {
    const asked = { action: 'create_grant', scopes, validMinutes: 60 };
    return (await askAsOwner<{ grant: SetupImportGrant }>(branch, asked)).grant;
  },

  /** The files that were sent for a branch, the newest first. */
  async list(branch: BranchScope): Promise<SetupImportBatch[]> {
    const ask = async () =>
      (await askAsOwner<{ batches?: SetupImportBatch[] }>(branch, { action: 'list' })).batches ?? [];
    const batches = await ask();
    const known = await written.load();
    // Written here, while the line was cut.
    const done = batches.flatMap(({ id, status }) => {
      const own = known[id];
      return status === 'importing' && own?.parts === PARTS.length ? [{ id, own }] : [];
    });
    if (done.length === 0) return batches;
    for (const { id, own } of done) await finish(branch, id, own);
    return ask();
  },

  async review(branch: BranchScope, batchId: string): Promise<SetupRows> {
    const { rows } = await askAsOwner<{ rows: Rows | null }>(branch, { action: 'review', batchId });
    return filled(rows);
  },

  /** Writes it to the branch where the owner works. Stopped in the middle, it goes on when it is approved once more. */
  async approve(
    branch: BranchScope,
    batch: Pick<SetupImportBatch, 'id' | 'source_filename'>,
    given?: FileChoices,
    { onProgress, isStopped }: Saving = {},
  ): Promise<FileResult> {
    const actor = await requireRight('settings.manage');
    if (actor.branchId !== branch.branchId)
      throw new UserActionError('This import belongs to another branch.');
    const deviceId = await getOrCreateDeviceId();
    const asked = { action: 'approve', batchId: batch.id, deviceId };
    const { rows } = await askAsOwner<{ rows: Rows }>(branch, asked, 30_000);
    const book = { name: batch.source_filename, rows: filled(rows) };
    let saved = 0;
    let done: Written = (await written.load())[batch.id] ?? { parts: 0, added: 0, updated: 0, issues: [] };
    const choices = given ?? done.choices;
    if (choices) await written.update((known) => ({ ...known, [batch.id]: { ...done, choices } }));
    for (const part of PARTS.slice(done.parts)) {
      const one = await setupImport(branch, book, part);
      const { added, updated, issues, ...told } = await one.save(choices ?? one.choices, {
        isStopped,
        onProgress: (count) => onProgress?.(saved + count),
      });
      if (told.isStopped) return { added, updated, issues, isStopped: true };
      saved += one.total;
      const next = {
        choices,
        parts: done.parts + 1,
        added: done.added + added,
        updated: done.updated + updated,
        issues: [...done.issues, ...issues.map((issue) => issueText(issue))],
      };
      await written.update((known) => ({ ...known, [batch.id]: next }));
      done = next;
    }
    await settingsAuditService.record({
      action: 'setup_import_approved',
      title: 'Prepared setup imported',
      previousValue: '',
      newValue: `${batch.source_filename}: ${done.added} added, ${done.updated} updated`,
      actor,
    });
    // Without a line it is said with the next list.
    await finish(branch, batch.id, done).catch(() => undefined);
    const { added, updated } = done;
    return { added, updated, issues: done.issues.map((message) => ({ message })) };
  },

  async reject(
    branch: BranchScope,
    { id, source_filename }: Pick<SetupImportBatch, 'id' | 'source_filename'>,
  ): Promise<void> {
    const actor = await requireRight('settings.manage');
    await askAsOwner(branch, { action: 'reject', batchId: id });
    await settingsAuditService.record({
      action: 'setup_import_rejected',
      title: 'Prepared setup refused',
      previousValue: source_filename,
      newValue: '',
      actor,
    });
  },

  openCode: (token: string): Promise<OpenedSetupCode> => line.call({ action: 'open', token }),

  /** Sends what the owner has allowed of a workbook, and no more. The same one again is the same import. */
  async stage(
    token: string,
    sourceFilename: string,
    { rows }: Pick<SetupWorkbook, 'rows'>,
    scopes: readonly SetupScope[],
  ): Promise<void> {
    const payload = Object.fromEntries(
      scopes.flatMap((scope) => (rows[scope].length > 0 ? [[scope, rows[scope].map(cellsOf)]] : [])),
    );
    const sourceHash = await sha256Hex(JSON.stringify(payload));
    await line.call({ action: 'stage', token, sourceFilename, sourceHash, payload }, 60_000);
  },
};
