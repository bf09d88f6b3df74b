import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { router } from 'expo-router';
import { useEffect } from 'react';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { ModalLayer } from '@/ui/ModalLayer';
import { FormField } from './FormField';
import { useForm } from './useForm';

const save = jest.fn();
const focused = jest.fn();

function Expense() {
  const form = useForm<{ payee: string; amount: string; paid: string; proof?: string }>({
    start: { payee: '', amount: '', paid: 'cash' },
    check: ({ payee, amount, proof }) => ({
      payee: payee ? undefined : 'Enter who was paid.',
      amount: Number(amount) > 0 ? undefined : 'Enter an amount above 0.',
      proof: Number(amount) < 10_000 || proof ? undefined : 'Take a picture of the receipt.',
    }),
    save,
    onSaved: () => router.replace('/korvel/expenses'),
  });
  const { register } = form;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, in place of the fields' own
  useEffect(() => {
    for (const name of ['payee', 'amount'] as const) register(name, { focus: () => focused(name) });
  }, []);
  const { ref: _payee, ...payee } = form.text('payee');
  const { ref: _amount, ...amount } = form.text('amount');
  return (
    <>
      <TextField label="Payee" {...payee} />
      <TextField label="Amount" {...amount} />
      <FormField form={form} name="paid">
        {({ value, onChange }) => <KitButton label={`Paid by ${value}`} onPress={() => onChange('gcash')} />}
      </FormField>
      <AppText>{form.errors.proof}</AppText>
      <AppText>{form.failure?.title}</AppText>
      <AppText>{form.failure?.message}</AppText>
      <KitButton label="Save" onPress={form.submit} />
    </>
  );
}

const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);
const pressSave = () => fireEvent.press(screen.getByText('Save'));
const open = () => openScreen(<Expense />, { path: '/korvel/add-expense' });

beforeEach(() => {
  save.mockReset().mockResolvedValue(undefined);
  focused.mockReset();
});

test('what is wrong stands at its field, the first one gets the focus, and two quick presses save once', async () => {
  const app = await open();
  type('Payee', 'Meralco');
  await act(async () => pressSave());
  expect(screen.getByText('Enter an amount above 0.')).toBeTruthy();
  expect(focused.mock.calls).toEqual([['amount']]);

  type('Amount', '0');
  expect(screen.getByText('Enter an amount above 0.')).toBeTruthy();
  type('Amount', '12000');
  expect(screen.queryByText('Enter an amount above 0.')).toBeNull();
  expect(screen.queryByText('Take a picture of the receipt.')).toBeNull();
  await act(async () => pressSave());
  expect(screen.getByText('Take a picture of the receipt.')).toBeTruthy();
  expect(save).not.toHaveBeenCalled();

  type('Amount', '500');
  await act(async () => {
    pressSave();
    pressSave();
  });
  const changed = { payee: 'Meralco', amount: '500' };
  expect(save.mock.calls).toEqual([[{ ...changed, paid: 'cash' }, changed]]);
  expect(app.path()).toBe('/korvel/expenses');
});

test('a save that fails leaves the form as it is, with the reason at its field or above', async () => {
  const app = await open();
  type('Payee', 'Meralco');
  type('Amount', '500');
  save.mockRejectedValueOnce(new WrongFields({ payee: 'Meralco was paid today.' }));
  await act(async () => pressSave());
  expect(screen.getByText('Meralco was paid today.')).toBeTruthy();
  expect(focused).toHaveBeenLastCalledWith('payee');
  type('Payee', 'Maynilad');
  expect(screen.queryByText('Meralco was paid today.')).toBeNull();
  save.mockRejectedValueOnce(new WrongFields({ branch: 'This branch is closed.' }));
  await act(async () => pressSave());
  expect(screen.getByText('This branch is closed.')).toBeTruthy();
  save.mockRejectedValueOnce(new Error('disk'));
  await act(async () => pressSave());
  expect(screen.getByText('This was not saved.')).toBeTruthy();
  expect(app.path()).toBe('/korvel/add-expense');
});

test('whoever leaves with unsaved changes is asked first', async () => {
  const app = await open();
  type('Payee', 'Meralco');
  const leave = () => act(async () => router.replace('/korvel/expenses'));
  await leave();
  expect(app.path()).toBe('/korvel/add-expense');
  fireEvent.press(screen.getByText('Stay'));
  await leave();
  fireEvent.press(screen.getByText('Leave'));
  await waitFor(() => expect(app.path()).toBe('/korvel/expenses'));
});

test('on a phone a link on a sheet asks about what is half typed there', async () => {
  const app = await openScreen(
    <ModalLayer visible name="Expense" closeName="Close" onClose={() => undefined}>
      <Expense />
    </ModalLayer>,
    { path: '/korvel/add-expense' },
  );
  type('Payee', 'Meralco');
  const follow = () => act(() => pushRoute('/korvel/expenses'));
  await follow();
  expect(app.path()).toBe('/korvel/add-expense');
  fireEvent.press(screen.getByText('Stay'));
  expect(screen.getByLabelText('Payee').props.value).toBe('Meralco');
  await follow();
  fireEvent.press(screen.getByText('Leave'));
  await waitFor(() => expect(app.path()).toBe('/korvel/expenses'));
});
