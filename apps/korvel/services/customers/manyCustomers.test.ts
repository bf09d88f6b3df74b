import { customerEvents, customers } from '@/apps/korvel/offline/customers/customerBook';
import { programEnrollments } from '@/apps/korvel/offline/customers/loyaltyLedger';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { slowOf } from '@/apps/korvel/testing/slowOf';
import { listCustomers, pageHolders } from './customerLists';
import { customerService } from './customerService';
import { loyaltyPublicService } from './loyaltyPublicService';
import { defaultConfiguration } from './loyaltyRules';
import { membershipService } from './membershipService';
import { rewardProgramService } from './rewardProgramService';

const branch = { businessId: 'shop', branchId: 'main' };
const COUNT = 20_000;
const FIRST = ['Maria', 'Jun', 'Luz', 'Ramon', 'Tess', 'Boyet', 'Nena', 'Dindo', 'Rosa', 'Ernesto'];
const LAST = ['Cruz', 'Reyes', 'Santos', 'Villanueva', 'Dela Peña', 'Garcia', 'Mendoza', 'Torres', 'Ramos'];

const customerOf = (index: number) => ({
  ...branch,
  id: `customer-${index}`,
  customerName: `${FIRST[index % 10]} ${LAST[index % 9]} ${index}`,
  phone: `0917${String(index).padStart(7, '0')}`,
  address: `${index} Rizal Street, Barangay San Isidro`,
  updatedAt: '',
});

test('among 20,000 customers one is saved alone, and found by name, phone or card while a key is pressed', async () => {
  await enterWorkplace({ userId: 'nena', ...branch, role: 'owner' });
  for (let from = 0; from < COUNT; from += 2000) {
    await customers.save(Array.from({ length: 2000 }, (_, index) => customerOf(from + index)));
  }
  const customerId = 'customer-15432';
  const pass = await loyaltyPublicService.ensurePass(branch, customerId);
  const member = { ...branch, customerId, customerName: 'Luz', durationType: 'yearly' as const };
  const { memberCode } = await membershipService.createMembership(member);
  const configuration = defaultConfiguration('punch');
  const stamps = { kind: 'punch' as const, name: 'Suki', enabled: true, publicRegistrationEnabled: true };
  const program = await rewardProgramService.saveProgram({ ...branch, ...stamps, configuration });
  await rewardProgramService.enrollCustomer({ customerId, program });
  const [card] = await rewardProgramService.cardsOfCustomer(branch, customerId);

  const cardNumber = loyaltyPublicService.cardNumber(pass.publicToken);
  const searches = {
    name: 'mendoza 15432',
    phone: '+63 917 001 5432',
    'number of the pass': cardNumber.toLowerCase(),
    'scanned pass': `https://shop.example/korvel/loyalty-check?pass=${pass.publicToken}`,
    'stamp card': card?.cardNumber ?? '',
    'member code': `korvel:membership:shop:${memberCode}`,
  };
  for (const [name, query] of Object.entries(searches)) {
    const find = () => listCustomers({ ...branch, query, limit: 8 });
    expect([name, (await find()).map(({ id }) => id)]).toEqual([name, [customerId]]);
    expect(await slowOf({ [name]: find }, 60)).toEqual({});
  }
  await customerService.addTag('customer-7', 'Suki');
  for (const [tag, id] of [
    ['Loyalty Punch Card', customerId],
    ['suki', 'customer-7'],
  ]) {
    expect((await listCustomers({ ...branch, tag })).map((found) => found.id)).toEqual([id]);
  }
  expect(await listCustomers({ ...branch, tag: 'Maria' })).toEqual([]);
  const save = jest.spyOn(customers, 'save');
  const saving = () => customerService.updateCustomer(customerId, { notes: `${Math.random()}` });
  const meeting = () => customerService.findOrCreateCustomer(customerOf(15_432));
  expect((await meeting()).id).toBe(customerId);
  expect(await slowOf({ saving }, 60)).toEqual({});
  expect(await slowOf({ meeting }, 10)).toEqual({});
  expect(save.mock.calls.every(([records]) => records.length === 1)).toBe(true);
  expect(await customers.count(branch)).toBe(COUNT);
  expect(await customerEvents.count(branch)).toBe(1 + save.mock.calls.length);

  // Each customer has a card: a page of them costs a page.
  for (let from = 0; from < COUNT; from += 2000) {
    const joinedAt = new Date(from).toISOString();
    const held = { ...branch, programId: program.id, cardNumber: '', status: 'active' as const, joinedAt };
    await programEnrollments.save(
      Array.from({ length: 2000 }, (_, index) => {
        const id = `customer-${from + index}`;
        return { ...held, id, customerId: id, updatedAt: '' };
      }),
    );
  }
  const page = { after: null, limit: 50 };
  const lists = {
    'those with a card': () => pageHolders({ ...branch, show: 'members' }, page),
    'the newest': () => pageHolders({ ...branch, sort: 'newest' }, page),
    'holders of one card': () => rewardProgramService.pageEnrollments(branch, { kind: 'punch' }, page),
  };
  const holder = () =>
    rewardProgramService.pageEnrollments(branch, { kind: 'punch', query: 'mendoza 15432' }, page);
  expect((await holder()).records.map((found) => found.customerId)).toContain(customerId);
  for (const [name, list] of Object.entries(lists)) {
    expect([name, (await list()).records.length]).toEqual([name, 50]);
  }
  expect(await slowOf({ ...lists, holder }, 20)).toEqual({});
});
