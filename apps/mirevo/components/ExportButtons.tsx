import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { notify } from '@/platform/device/dialogs';
import { Button } from '@/ui/planner/Button';
import { useAction } from '@/ui/useAction';

const headers = ['Date', 'Description', 'Type', 'Category', 'Account', 'Amount', 'Status'];
const fileName = 'mirevo-transactions';

/** Everything that the planner's sums are made of: the way to keep it when the planner forgets it. */
export function ExportButtons() {
  const { transactions, categories, accounts } = useAppTheme();
  const { act } = useAction<'export'>(() => notify('The file was not made.', 'Please try again.'));
  const nameIn = (list: ReadonlyArray<{ id: string; name: string }>, id: string) =>
    list.find((one) => one.id === id)?.name;
  const rows = transactions.map(({ date, description, type, categoryId, accountId, amount, status }) => [
    date,
    description,
    type.replace('_', ' '),
    nameIn(categories, categoryId),
    nameIn(accounts, accountId),
    amount,
    status,
  ]);

  async function exportAs(format: 'csv' | 'pdf') {
    const { exportRowsCsv, exportRowsPdf } = await import('@/apps/korvel/services/printing/tableExports');
    if (format === 'csv') await exportRowsCsv(fileName, headers, rows);
    else await exportRowsPdf(fileName, 'Mirevo & Debt Planner', headers, rows);
  }

  return (
    <>
      <Button onPress={() => void act('export', () => exportAs('csv'))}>CSV export</Button>
      <Button variant="secondary" onPress={() => void act('export', () => exportAs('pdf'))}>
        PDF export
      </Button>
    </>
  );
}
