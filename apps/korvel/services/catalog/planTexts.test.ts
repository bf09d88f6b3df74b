import { getLocalItemsByIds } from '@/apps/korvel/offline/catalog/catalogSearch';
import { planByName } from '@/apps/korvel/offline/fitness/soldPlan';
import { openProduct } from '@/apps/korvel/services/inventory/openProduct';
import { saveProduct } from '@/apps/korvel/services/inventory/saveProduct';
import { saveVariant } from '@/apps/korvel/services/inventory/saveVariant';
import { addProductToCart } from '@/apps/korvel/services/pos/cart/cartLines';
import { soldLineOf } from '@/apps/korvel/services/pos/cart/soldLine';
import { toPosProductShell } from '@/apps/korvel/services/pos/posCatalog';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { checkPlan, type PlanTexts, shownPlan } from './planTexts';
import { blankProduct, doneWork, toEditorValue } from './productEditorValue';
import { validateProductEditorValue } from './validateProductEditorValue';
import { blankVariant } from './variantValue';

const branch = { businessId: 'gym', branchId: 'main' };
const half: PlanTexts = {
  planKind: 'class_pack',
  planLength: '6',
  planUnit: 'month',
  planUses: '20',
  planGoodFor: 'Yoga',
};

test('what the owner says of a service reaches the receipt; a size has its own, and a new price says nothing for the name', async () => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  const save = async (typed: object, id?: string) => {
    const opened = id ? await openProduct(branch, id) : undefined;
    const value = { ...blankProduct, ...doneWork, ...(opened && toEditorValue(opened.product)), ...typed };
    const checked = validateProductEditorValue(value, { requireCategory: false });
    if (!checked.valid) throw new Error(checked.message);
    return saveProduct(branch, opened, checked.value, value);
  };
  const soldAs = async (id: string) => {
    const [item] = await getLocalItemsByIds(branch, [id]);
    const [line] = item ? addProductToCart([], toPosProductShell(item, undefined), false) : [];
    return line && soldLineOf(line).gives;
  };
  const product = await save({ name: 'Gold', sellingPrice: '900' });
  await save({ sellingPrice: '950' }, product.id);
  expect(await soldAs(product.id)).toBeUndefined();
  await save(half, product.id);
  expect(await soldAs(product.id)).toEqual({
    kind: 'class_pack',
    unit: 'month',
    length: 6,
    uses: 20,
    goodFor: 'Yoga',
  });

  const size = async (name: string, plan: Partial<PlanTexts>) => {
    const values = { ...blankVariant, name, sellingPrice: '80', ...plan };
    return soldAs((await saveVariant({ product, texts: blankVariant }, values)).id);
  };
  expect(await size('Locker', { planKind: 'none' })).toEqual({ kind: 'none' });
  const yoga = { kind: 'class_pack', goodFor: 'Yoga' };
  expect(await size('Student', {})).toEqual({ ...yoga, unit: 'month', length: 6, uses: 20 });
  expect(await size('Yearly, 50 visits', {})).toEqual({ ...yoga, unit: 'year', length: 1, uses: 50 });
});

test('a form shows what the name gives until somebody says it, and asks for a time or a number of uses', () => {
  const { planKind: _, ...unsaid } = half;
  expect(
    shownPlan({ planKind: '', ...unsaid }, planByName({ name: 'Monthly Pass 12 visits', unit: 'service' })),
  ).toEqual({
    planKind: 'membership',
    planLength: '1',
    planUnit: 'month',
    planUses: '12',
    planGoodFor: '',
  });
  expect(shownPlan(half, { kind: 'none' })).toBe(half);
  const wrong = (part: Partial<PlanTexts>) => Object.keys(checkPlan({ ...half, ...part }));
  expect(wrong({ planUses: '' })).toEqual([]);
  expect(wrong({ planUses: '', planUnit: '', planLength: '' })).toEqual(['planUses']);
  expect(wrong({ planUses: '1.5' })).toEqual(['planUses']);
  expect(wrong({ planLength: '' })).toEqual(['planLength']);
});
