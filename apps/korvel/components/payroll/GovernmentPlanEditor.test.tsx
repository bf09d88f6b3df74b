import { act, fireEvent, screen } from '@testing-library/react-native';
import { governmentPlanDraftOf } from '@/apps/korvel/services/payroll/governmentPlan';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { GovernmentPlanEditor } from './GovernmentPlanEditor';

test('another frequency has its usual days, and the one that is chosen keeps those that somebody has picked', async () => {
  const changed = jest.fn();
  const value = governmentPlanDraftOf({ cadence: 'semi_monthly', datesOfMonth: [10, 25] });
  await openScreen(<GovernmentPlanEditor value={value} onChange={changed} />);
  for (const name of ['Semi', 'Monthly']) await act(async () => fireEvent.press(screen.getByText(name)));
  expect(changed.mock.calls).toEqual([[{ ...value, cadence: 'monthly', datesOfMonth: [31] }]]);
});
