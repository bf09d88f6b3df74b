import { fireEvent, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { View } from 'react-native';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { businessDateIn } from '@/platform/values/businessDate';
import { FilterFields } from './FilterFields';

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
