/** @jest-environment ./cloud/testing/nodeEnvironment.ts */
import { openTestBusiness, type TestBusiness, until } from '@/apps/korvel/testing/openTestBusiness';

const load = (): typeof import('./onboardingChecklistService') => require('./onboardingChecklistService');

let business: TestBusiness<ReturnType<typeof load>>;
beforeAll(async () => {
  business = await openTestBusiness({ load });
});
afterAll(() => business?.end());

test('what two devices marked apart is done on both, and a reset reopens all of it', async () => {
  const { session, openTill } = business;
  const [counter, phone] = [await openTill(), await openTill()];
  const service = ({ own }: typeof counter) => own.onboardingChecklistService;
  const shows = (device: typeof counter, items: string[]) =>
    until(async () => {
      const { completedItemIds, source } = await service(device).load(session);
      return source === 'cloud' && completedItemIds.toSorted().join() === items.join();
    });

  await service(counter).setItem(session, 'first-products', true);
  await shows(phone, ['first-products']);

  counter.line.cut();
  phone.line.cut();
  await service(counter).setItem(session, 'sample-sale', true);
  await service(phone).setItem(session, 'receipt-printer', true);
  await service(phone).setItem(session, 'first-products', false);
  expect(await service(counter).load(session)).toMatchObject({ source: 'local' });
  counter.line.restore();
  phone.line.restore();
  for (const device of [counter, phone]) await shows(device, ['receipt-printer', 'sample-sale']);

  await service(counter).reset(session);
  await shows(phone, []);
});
