/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = () => ({
  ...(require('./cateringWorkspaceService') as typeof import('./cateringWorkspaceService')),
  ...(require('./bills/payPart') as typeof import('./bills/payPart')),
});

const dish = (name: string) => ({ catalogItemId: name, productId: name, name });

test('two tills that are apart change one event, and take money for it: nothing of either is lost', async () => {
  const business = await openTestBusiness({ load, vertical: 'resto' });
  const { businessId, branchId } = business.session;
  const branch = { businessId, branchId };
  const [first, second] = [await business.openTill(), await business.openTill()];
  const details = {
    customerName: 'Luz',
    eventDate: '2099-01-02',
    pax: 80,
    pricePerPax: 250,
    venue: 'At home',
  };
  const menuSelections = [dish('Lumpia'), dish('Pancit')];
  const before = { details, menuSelections, additionalFees: [] };
  const { id: orderId } = await first.own.cateringWorkspaceService.create({
    ...branch,
    vertical: 'resto',
    ...before,
  });
  const ref = { ...branch, orderId };
  // While the first copy is on its way.
  await first.own.cateringWorkspaceService.reviseBooking({ ...ref, details: { note: 'No pork' } });
  const of = (till: typeof first) => till.own.cateringWorkspaceService.get(ref);
  await until(async () => (await of(second))?.note === 'No pork');

  second.setOnline(false);
  const fee = { id: 'cake', label: 'Cake', mode: 'overall' as const, amount: 1500 };
  await second.own.cateringWorkspaceService.reviseBooking({
    ...ref,
    before,
    additionalFees: [fee],
    details: { ...details, pax: 100 },
    menuSelections: [dish('Pancit'), dish('Lechon')],
  });
  await first.own.cateringWorkspaceService.reviseBooking({
    ...ref,
    before,
    additionalFees: [],
    details: { ...details, venue: 'Covered court' },
    menuSelections: [...menuSelections, dish('Lechon'), dish('Puto')],
  });
  for (const till of [first, second]) {
    const payment = { payments: [{ method: 'cash' as const, amount: 1000 }], tendered: 1000 };
    const part = { share: 1000, key: `deposit at ${till === first ? 1 : 2}`, payment };
    await till.own.payPart(ref, part, { ...branch, businessVertical: 'resto' });
  }
  second.setOnline(true);

  for (const till of [first, second]) {
    await until(async () => (await of(till))?.amountPaid === 2000);
    const booking = await of(till);
    expect(booking).toMatchObject({ pax: 100, venue: 'Covered court', note: 'No pork', grandTotal: 26_500 });
    expect(booking?.menuSelections.map(({ name }) => name).sort()).toEqual(['Lechon', 'Pancit', 'Puto']);
  }
  await business.end();
});
