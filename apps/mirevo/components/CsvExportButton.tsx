import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { notify } from '@/platform/device/dialogs';
import { Button } from '@/ui/planner/Button';
import { useAction } from '@/ui/useAction';

const headers = ['Date', 'Description', 'Type', 'Category', 'Account', 'Amount', 'Status'];

/** Everything that the planner's sums are made of: the way to keep it when the planner forgets it. */
export function CsvExportButton() {
  const { transactions, categories, accounts } = useAppTheme();
  const { act } = useAction<'export'>(() => notify('The file was not made.', 'Please try again.'));
  const nameIn = (list: ReadonlyArray<{ id: string; name: string }>, id: string) =>
    list.find((one) => one.id === id)?.name;

  async function exportAll() {
    const { exportRowsCsv } = await import('@/apps/korvel/services/printing/tableExports');
    await exportRowsCsv(
      'mirevo-transactions',
      headers,
      transactions.map(({ date, description, type, categoryId, accountId, amount, status }) => [
        date,
        description,
        type.replace('_', ' '),
        nameIn(categories, categoryId),
        nameIn(accounts, accountId),
        amount,
        status,
      ]),
    );
  }
  return <Button onPress={() => void act('export', exportAll)}>CSV export</Button>;
}
