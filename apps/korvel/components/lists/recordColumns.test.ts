import { fitColumns, type RecordColumn } from './recordColumns';

const column = (title: string, minWidth: number, folds?: number): RecordColumn<string> => ({
  title,
  value: () => title,
  minWidth,
  folds,
});
const columns = [column('Name', 200), column('Category', 100, 2), column('Stock', 80), column('Cost', 90, 1)];

test.each([
  [530, ['Name', 'Category', 'Stock', 'Cost']],
  [529, ['Name', 'Category', 'Stock']],
  [419, ['Name', 'Stock']],
  [100, ['Name', 'Stock']],
])('in %i pixels a table shows %j, and says the rest below the name', (room, titles) => {
  const { shown, folded } = fitColumns(columns, room);
  expect(shown.map(({ title }) => title)).toEqual(titles);
  expect([...shown, ...folded]).toHaveLength(columns.length);
});

test('where even the sums would break, the records are cards', () => {
  const sums = ['Total', 'Paid', 'Due'].map((title) => ({ title, value: () => 12_345, isNumber: true }));
  expect([fitColumns(sums, 280).isRoomy, fitColumns(sums, 200).isRoomy]).toEqual([true, false]);
});
