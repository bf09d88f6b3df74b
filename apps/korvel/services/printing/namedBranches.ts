import { getKorvelSession } from '@/apps/korvel/services/session/korvelSession';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import type { ExportedTable } from './exportTable';

/** An accountant gets the files of several branches, and lays them together: each says whose it is, in its name and in each line. */
export async function withBranches<R>(
  exported: ExportedTable<R>,
  records: readonly R[],
): Promise<ExportedTable<R>> {
  const { branchOf, fileName, columns } = exported;
  const session = branchOf && (await getKorvelSession());
  const listed = session ? await branchService.getCachedBranches(session.businessId) : [];
  // A closed branch is in no list, and whoever settles what is left there works in it.
  const { branchId = '', branchName = '' } = session ?? {};
  const isListed = listed.some(({ id }) => id === branchId);
  const branches = isListed || !branchName ? listed : [...listed, { id: branchId, branchName }];
  if (!branchOf || branches.length < 2) return exported;
  const nameOf = (record: R) => branches.find(({ id }) => id === branchOf(record))?.branchName ?? '';
  const [only, ...others] = new Set(records.map(nameOf));
  return {
    ...exported,
    fileName: only && others.length === 0 ? `${fileName}-${only}` : fileName,
    columns: [...columns, { title: 'Branch', value: nameOf }],
  };
}
