import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { RoofingLineEditor } from './RoofingLineEditor';

const sheet: CartLine = {
  catalogItemId: 'rib',
  productId: 'rib',
  name: 'Rib-type',
  unit: 'm',
  baseUnit: 'm',
  baseUnitQuantity: 1,
  price: 150,
  retailPrice: 150,
  qty: 2,
  appliedPriceTier: 'retail',
  metersPerUnit: 3,
};

async function open(canPrice: boolean, role: KorvelRole = 'owner') {
  const onAskPrice = async () => true;
  const onSave = jest.fn();
  const editor = { item: sheet, available: 20, canPrice, onAskPrice, onSave, onClose: jest.fn() };
  await openScreen(<RoofingLineEditor {...editor} />, { path: '/korvel/pos', vertical: 'hardware', role });
  await screen.findByText('2 pcs × 3 m · Discount ₱0.00 · Final ₱900.00');
  const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);
  const apply = () => fireEvent.press(screen.getByText('Apply to line'));
  return { onSave, type, apply };
}

test('says why a line cannot be sold, and takes it once it can', async () => {
  const { onSave, type, apply } = await open(true);
  for (const [label, text, message] of [
    ['Quantity / pieces', '0', 'Quantity must be greater than zero.'],
    ['Quantity / pieces', '4', 'Only 20 m available.'],
  ] as const) {
    type('Length per piece (meters)', '6');
    type(label, text);
    apply();
    expect(await screen.findByText(message)).toBeTruthy();
  }
  type('Quantity / pieces', '3');
  type('Discount per meter', '10');
  // A discount a metre is none a piece.
  fireEvent.press(screen.getByText('Pricing: per piece'));
  apply();
  await waitFor(() => expect(onSave).toHaveBeenCalled());
  expect(onSave.mock.calls[0]).toMatchObject([
    { lengthMeters: 6, pricedPerMeter: false, discountPerMeter: 0 },
    3,
  ]);
});

test('a cashier cuts without touching the price, until somebody allows it', async () => {
  const { onSave, type, apply } = await open(false, 'cashier');
  expect(screen.queryByLabelText('Dealer price')).toBeNull();
  type('Color', 'Maroon');
  apply();
  await waitFor(() => expect(onSave).toHaveBeenCalled());
  expect(onSave.mock.calls[0]).toMatchObject([
    { color: 'Maroon', sellingPrice: 150, priceLevel: 'selling' },
    2,
  ]);
  fireEvent.press(screen.getByText('Change price'));
  expect(await screen.findByLabelText('Dealer price')).toBeTruthy();
  expect(screen.queryByLabelText('Cost per pricing unit (internal)')).toBeNull();
});
