import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { recordStock } from '@/apps/korvel/offline/inventory/stockLedger';
import { salesLedger } from '@/apps/korvel/offline/sales/salesLedger';
import { PosShellScreen } from '@/apps/korvel/screens/pos/PosShellScreen';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { openScreen, type ScreenSettings } from '@/apps/korvel/testing/openScreen';

export const CAKE_CODE = '4800010000017';

/** Presses a control. With a place, it is a finger that comes down there. */
export async function press(name: string | RegExp, place?: { pageX: number; pageY: number }): Promise<void> {
  await waitFor(() =>
    expect([...screen.queryAllByLabelText(name), ...screen.queryAllByText(name)]).not.toEqual([]),
  );
  await act(async () => {
    const named = screen.queryAllByLabelText(name);
    // The control on top is drawn last.
    const control = (named.length > 0 ? named : screen.getAllByText(name)).at(-1);
    if (control) fireEvent.press(control, place && { nativeEvent: place });
  });
}
export const type = (label: string, text: string) =>
  act(async () => fireEvent.changeText(screen.getByLabelText(label), text));

export const openEmptyTill = async (settings?: ScreenSettings) => {
  const till = <PosShellScreen />;
  return (await openScreen(till, { path: '/korvel/pos', ...settings })).session;
};

/** The cake costs ₱1,000, and there are twenty. */
export async function openTillWithCake(settings?: ScreenSettings) {
  const session = await openEmptyTill(settings);
  const cake = await act(async () => {
    const made = await createProduct({
      ...session,
      name: 'Bibingka',
      sku: 'BIB',
      barcode: CAKE_CODE,
      categoryId: '',
      unit: 'pcs',
      sellingPrice: 1000,
    });
    const stock = { ...session, productId: made.id, type: 'initial_stock', sourceId: 'test' } as const;
    await recordStock([{ ...stock, quantityDelta: 20 }]);
    return made;
  });
  await waitFor(() => screen.getByLabelText('Add Bibingka to cart'));
  return { session, cake };
}

export const openTill = async (settings?: ScreenSettings) => (await openTillWithCake(settings)).session;

export const lastSale = async (session: { businessId: string }) =>
  (await salesLedger.find(session, { order: 'created_at DESC', limit: 1 }))[0];
