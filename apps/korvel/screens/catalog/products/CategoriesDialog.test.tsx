import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { searchLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import { ProductsScreen } from '@/apps/korvel/screens/catalog/ProductsScreen';
import { categoryService } from '@/apps/korvel/services/catalog/categoryService';
import { createProduct } from '@/apps/korvel/services/catalog/goodsWrites';
import { openScreen } from '@/apps/korvel/testing/openScreen';
import { testDialogs } from '@/platform/testing/dialogs';

/** Presses a button: what that sets off may wait for an answer. */
const press = (name: string) =>
  act(async () => {
    fireEvent.press(screen.getByText(name));
  });

test('a misspelt category gets its right name, and the products of one that goes move to the general one', async () => {
  const { session } = await openScreen(<ProductsScreen />, { path: '/korvel/products' });
  await act(async () => {
    const { id: categoryId } = await categoryService.create({ ...session, name: 'Inumen' });
    await createProduct({ ...session, name: 'Gulaman', categoryId, unit: 'cup', sellingPrice: 15 });
  });
  const shelfOf = async () => (await searchLocalProducts({ ...session, query: 'gulaman' }))[0]?.categoryName;
  await act(async () => fireEvent.press(screen.getByLabelText('Open Products actions')));
  await press('Categories');
  await waitFor(() => screen.getByText('Inumen'));
  await press('Inumen');
  fireEvent.changeText(screen.getByLabelText('Category'), 'general category');
  await press('Save category');
  expect(screen.getByText('There is a category of this name.')).toBeTruthy();
  fireEvent.changeText(screen.getByLabelText('Category'), 'Inumin');
  await press('Save category');
  await waitFor(() => screen.getByText('Inumin'));
  expect(await shelfOf()).toBe('Inumin');

  await press('Inumin');
  await press('Archive');
  await act(async () => testDialogs.press('Archive'));
  await waitFor(() => expect(screen.queryByText('Inumin')).toBeNull());
  expect(await shelfOf()).toBe('General Category');
});
