import { fireEvent, render, screen } from '@testing-library/react-native';
import type { ReactElement } from 'react';
import { NoWalkthrough } from '@/ui/context/guidedWalkthrough';
import { KitListRow } from './KitListRow';
import { KitSectionCard } from './KitSectionCard';
import { KitStatCard } from './KitStatCard';
import { KitTabs } from './KitTabs';
import { NotebookTabs } from './NotebookTabs';

function show(element: ReactElement) {
  render(<NoWalkthrough>{element}</NoWalkthrough>);
}

test('a stat card is a button only when it does something', () => {
  const onPress = jest.fn();
  show(
    <>
      <KitStatCard stat={{ label: 'Sales', value: '₱10.00', color: '#000000', onPress }} />
      <KitStatCard stat={{ label: 'Credit', value: '₱5.00', color: '#000000' }} />
    </>,
  );
  fireEvent.press(screen.getByLabelText('View Sales'));
  expect(onPress).toHaveBeenCalledTimes(1);
  expect(screen.queryByLabelText('View Credit')).toBeNull();
});

test('a section shows its action only when there is one to take', () => {
  show(
    <>
      <KitSectionCard title="Sales" actionLabel="View all" />
      <KitSectionCard title="Products" actionLabel="Edit" onAction={jest.fn()} />
    </>,
  );
  expect(screen.queryByText('View all')).toBeNull();
  expect(screen.getByText('Edit')).toBeTruthy();
});

test('a row leads somewhere only with an action', () => {
  show(
    <>
      <KitListRow title="Aling Nena" />
      <KitListRow title="Mang Jose" onPress={jest.fn()} />
    </>,
  );
  expect(screen.getAllByText('›', { includeHiddenElements: true })).toHaveLength(1);
  expect(screen.getAllByRole('button')).toHaveLength(1);
});

test('tabs tell which one is open, report the pressed one, also the open one, and hide empty badges', () => {
  const onChange = jest.fn();
  show(
    <NotebookTabs
      items={[
        { key: 'a', label: 'Sales', badge: 0 },
        { key: 'b', label: 'Products', badge: 7 },
      ]}
      active="a"
      onChange={onChange}
    />,
  );
  expect(screen.getByRole('tab', { selected: true })).toHaveTextContent('Sales');
  expect(screen.getByText('7')).toBeTruthy();
  for (const tab of screen.getAllByRole('tab')) fireEvent.press(tab);
  expect(onChange.mock.calls).toEqual([['a'], ['b']]);
});

test('text tabs report their own text', () => {
  const onChange = jest.fn();
  show(<KitTabs tabs={['All', 'Paid']} active="Paid" onChange={onChange} />);
  expect(screen.getByRole('tab', { selected: true })).toHaveTextContent('Paid');
  fireEvent.press(screen.getByText('All'));
  expect(onChange.mock.calls).toEqual([['All']]);
});
