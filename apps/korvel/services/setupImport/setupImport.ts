import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { customersImport } from '@/apps/korvel/services/customers/customersImport';
import {
  type FileImport,
  type FileResult,
  type FileReview,
  USUAL_CHOICES,
} from '@/apps/korvel/services/imports/fileImport';
import type { FileLine } from '@/apps/korvel/services/imports/understandTable';
import { goodsImport } from '@/apps/korvel/services/inventory/csv/goodsImport';
import { readGoods } from '@/apps/korvel/services/inventory/csv/parseInventoryCsv';
import { type ReadEmployees, readEmployees } from '@/apps/korvel/services/payroll/employeeFile';
import { employeesImport } from '@/apps/korvel/services/payroll/employeesImport';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { fnv1a } from '@/platform/values/fnv1a';
import type { SetupRows, SetupScope, SetupWorkbook } from './setupWorkbook';

const isSame = (a = '', b = '') => a.trim().toLowerCase() === b.trim().toLowerCase();

/** The sheet of the staff and that of their pay say different things of the same people. */
function readPeople(lines: readonly FileLine[]): ReadEmployees {
  const people: FileLine[] = [];
  for (const line of lines) {
    const { full_name: name, employee_number: number } = line.cells;
    const index = people.findIndex(
      ({ cells }) => isSame(cells.full_name, name) && isSame(cells.employee_number, number),
    );
    const known = people[index];
    if (known) people[index] = { ...line, cells: { ...known.cells, ...line.cells } };
    else people.push(line);
  }
  return readEmployees(people);
}

const PARTS: Readonly<
  Record<string, (scope: BranchScope, name: string, lines: FileLine[]) => Promise<FileImport>>
> = {
  goods: (scope, name, lines) =>
    goodsImport(
      scope,
      { name, makesCodes: true },
      { ...readGoods(lines), notTaken: [], fileKey: fnv1a(JSON.stringify(lines)).toString(36) },
    ),
  customers: customersImport,
  people: (scope, name, lines) => employeesImport(scope, name, readPeople(lines)),
};
const PART_OF: Readonly<Record<SetupScope, string>> = {
  catalogue: 'goods',
  customers: 'customers',
  employees: 'people',
  payroll: 'people',
};

const ORDER = { changed: 0, new: 1, same: 2 };

/**
 * Imports what the owner has chosen of a workbook into the branch where they work, by the imports that each
 * page has.
 */
export async function setupImport(
  { businessId, branchId }: BranchScope,
  { name, rows, notTaken }: { name: string; rows: SetupRows; notTaken?: SetupWorkbook['notTaken'] },
  chosen: readonly SetupScope[],
): Promise<FileImport> {
  const left = new Set(chosen.flatMap((scope) => notTaken?.[scope] ?? []));
  const imports: FileImport[] = [];
  for (const [part, open] of Object.entries(PARTS)) {
    const lines = chosen.flatMap((scope) => (PART_OF[scope] === part ? rows[scope] : []));
    if (lines.length > 0) imports.push(await open({ businessId, branchId }, name, lines));
  }
  /** Stopped later on, nothing of these is saved a second time. */
  const finished = new Map<FileImport, FileResult>();
  return {
    name,
    total: imports.reduce((sum, { total }) => sum + total, 0),
    choices: {
      ...USUAL_CHOICES,
      leavesStock: imports.some(({ choices }) => choices.leavesStock),
      countsZeros: imports.some(({ choices }) => choices.countsZeros),
    },
    /** Changes of something that is there come first. */
    async review(choices) {
      const notes = left.size > 0 ? [fillText('Not taken: {names}', { names: [...left].join(', ') })] : [];
      const found: FileReview = { changes: [], issues: [], notes, questions: [] };
      for (const one of imports) {
        const { changes, issues, notes, questions } = await one.review(choices);
        found.changes.push(...changes);
        found.issues.push(...issues);
        found.notes.push(...notes);
        found.questions.push(...questions);
      }
      found.changes.sort((a, b) => ORDER[a.outcome] - ORDER[b.outcome]);
      return found;
    },
    async save(choices, { onProgress, isStopped } = {}) {
      const { role } = await requireRight('settings.manage');
      if (!isOwnerHere(role)) {
        throw new UserActionError('Only the business owner can import a setup workbook.');
      }
      const result: FileResult = { added: 0, updated: 0, issues: [] };
      let before = 0;
      for (const one of imports) {
        const saving = { isStopped, onProgress: (done: number) => onProgress?.(before + done) };
        const saved = finished.get(one) ?? (await one.save(choices, saving));
        const { added, updated, issues, isStopped: isHalf } = saved;
        result.added += added;
        result.updated += updated;
        result.issues.push(...issues);
        if (isHalf) return { ...result, isStopped: true };
        finished.set(one, saved);
        before += one.total;
      }
      return result;
    },
  };
}
