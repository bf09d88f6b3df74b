import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { View } from 'react-native';
import { products } from '@/apps/korvel/offline/catalog/catalogKinds';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { blankDish } from '@/apps/korvel/services/kitchen/menu/dish';
import { findIngredients } from '@/apps/korvel/services/kitchen/menu/readMenu';
import { saveDish } from '@/apps/korvel/services/kitchen/menu/saveDish';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { DishEditor } from './DishEditor';

test('a dish keeps its recipe when somebody has only looked at how it would be weighed', async () => {
  const scope = { businessId: 'test-business', branchId: 'test-branch' };
  const place = { path: '/korvel/menu', vertical: 'resto' } as const;
  await openScreen(<View />, place);
  await createProduct({ ...scope, name: 'Pork', categoryId: '', unit: 'kg', sellingPrice: 0 });
  const [pork] = await findIngredients(scope, 'pork');
  if (!pork) throw new Error('Nothing was found.');
  const recipe = { makes: '1', lines: [{ ...pork, quantity: '200' }] };
  const { id } = await saveDish(scope, undefined, { ...blankDish, name: 'Adobo', price: '150', recipe });
  screen.unmount();
  const onSaved = jest.fn();
  const form = (
    <DishEditor scope={scope} productId={id} isBeside={false} onSaved={onSaved} onClose={() => undefined} />
  );
  await openScreen(form, place);
  await waitFor(() => screen.getByText('Sell by weight'));
  await act(async () => fireEvent.press(screen.getByText('Sell by weight')));
  for (const isWeighed of [true, false]) {
    const box = screen.getByRole('checkbox', { name: 'Sell by weight' });
    await act(async () => fireEvent.press(box));
    expect(screen.queryByText('Price for this weight') !== null).toBe(isWeighed);
  }
  await act(async () => fireEvent.press(screen.getByText('Save menu item')));
  await waitFor(() => expect(onSaved).toHaveBeenCalled());
  expect(await products.get(scope, id)).toMatchObject({ inventoryPolicy: 'recipe', unit: 'serving' });
});
