import { fireEvent, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { Text, View } from 'react-native';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { businessDateIn } from '@/platform/values/businessDate';
import { FilterFields, FoldedFilters } from './FilterFields';

jest.spyOn(View.prototype, 'measureInWindow').mockImplementation((tell) => tell(10, 100, 300, 40));

function Checks() {
  const [values, onChange] = useState({ from: businessDateIn(-29), until: '' });
  return (
    <FilterFields
      fields={[{ name: 'from', until: 'until', label: 'Period', kind: 'period' }]}
      values={values}
      onChange={onChange}
    />
  );
}

test('periods are those of the shop, and a day past the other end opens it', async () => {
  // New Year has begun in Manila; this device stands elsewhere.
  jest.useFakeTimers({ now: new Date('2026-12-31T17:00:00Z'), doNotFake: ['nextTick', 'setImmediate'] });
  await openScreen(<Checks />, { path: '/korvel/cash' });
  fireEvent.press(screen.getByLabelText('Period'));
  fireEvent.press(screen.getByText('Previous month'));
  expect(screen.getByText('Dec 1, 2026')).toBeTruthy();
  expect(screen.getByText('Dec 31, 2026')).toBeTruthy();
  fireEvent.press(screen.getByText('Dec 1, 2026'));
  fireEvent.press(screen.getByLabelText('Next month'));
  fireEvent.press(screen.getByText('5'));
  expect(screen.getByText('Jan 5, 2027')).toBeTruthy();
  expect(screen.queryByText('Dec 31, 2026')).toBeNull();
});

test('a period is one press, and what has no end goes on until today', async () => {
  await openScreen(<Checks />, { path: '/korvel/cash' });
  const period = screen.getByLabelText('Period');
  expect(period).toHaveTextContent('Last 30 days');
  fireEvent.press(period);
  fireEvent.press(screen.getByText('Previous month'));
  expect(screen.getByLabelText('Period')).toHaveTextContent('Previous month');
  fireEvent.press(screen.getByLabelText('Period'));
  fireEvent.press(screen.getByText('Any date'));
  expect(screen.getByLabelText('Period')).toHaveTextContent('Any date');
});

function Visits() {
  const [values, onChange] = useState({ from: 'December', status: '' });
  return (
    <>
      <Text onPress={() => onChange({ from: 'November', status: 'done' })}>
        {Object.values(values).join()}
      </Text>
      <FoldedFilters
        fields={[{ name: 'status', label: 'Status', kind: 'choice', options: [{ key: '', label: 'All' }] }]}
        values={values}
        onChange={onChange}
      >
        {null}
      </FoldedFilters>
    </>
  );
}

test('clearing the filters leaves the days alone that were chosen above them', async () => {
  await openScreen(<Visits />);
  fireEvent.press(screen.getByText('December,'));
  fireEvent.press(screen.getByLabelText('Filters · 1 active'));
  fireEvent.press(screen.getByText('Clear all filters'));
  expect(screen.getByText('November,')).toBeTruthy();
});
