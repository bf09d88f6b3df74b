import { partyProfiles } from '@/apps/korvel/offline/editions/editionRecords';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { createFitnessEntitlement } from '@/apps/korvel/services/fitness/fitnessEntitlements';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { hasCapability, saveCapabilityGrant } from './capabilities';
import { partyPrivacyService } from './partyPrivacyService';

const branch = { businessId: 'shop', branchId: 'main' };
const work = (role: KorvelRole) => enterWorkplace({ userId: role, ...branch, role });
beforeEach(() => work('owner'));

test('a member is the customer of that name, keeps one id with every plan, and leaves nothing behind', async () => {
  const ana = await customerService.createCustomer({ ...branch, customerName: 'Ana Cruz' });
  const member = { ...branch, kind: 'member', displayName: '  ana   cruz ' };
  const first = await partyPrivacyService.createParty(member);
  expect(first).toMatchObject({ party: { id: ana.id, displayName: 'Ana Cruz' }, duplicate: false });
  expect(await partyPrivacyService.createParty(member)).toEqual({ ...first, duplicate: true });

  const chosen = { customerId: ana.id, customerName: 'Ana' };
  const plan = {
    ...branch,
    ...chosen,
    kind: 'membership' as const,
    planName: 'Monthly',
    startsAt: '2026-01-01',
  };
  expect(await createFitnessEntitlement(plan)).toMatchObject({
    customerId: ana.id,
    customerName: 'Ana Cruz',
  });
  expect(await partyProfiles.count(branch)).toBe(0);
  expect(await partyProfiles.count({ businessId: 'shop' })).toBe(1);

  await customerService.deleteCustomer(ana.id);
  expect(await partyProfiles.count({ businessId: 'shop' })).toBe(0);
});

test('rights decide what a role may do: a list takes away from them, gives nothing, and never shuts the owner out', async () => {
  const may = (role: KorvelRole, name: Parameters<typeof hasCapability>[2]) =>
    hasCapability('shop', role, name);
  expect([await may('cashier', 'payment.settle'), await may('cashier', 'payment.refund')]).toEqual([
    true,
    false,
  ]);
  expect(await may('owner_monitor', 'order.view')).toBe(false);

  await saveCapabilityGrant('shop', { role: 'cashier', capabilities: ['payment.refund', 'order.view'] });
  await saveCapabilityGrant('shop', { role: 'owner', capabilities: [] });
  expect([await may('cashier', 'payment.settle'), await may('cashier', 'payment.refund')]).toEqual([
    false,
    false,
  ]);
  expect([await may('cashier', 'order.view'), await may('owner', 'patient.lookup')]).toEqual([true, true]);

  await work('cashier');
  await expect(saveCapabilityGrant('shop', { role: 'cashier', capabilities: [] })).rejects.toThrow(
    'Your role',
  );
});

test('whoever may see patients finds them, which stands in the trail; others hear why not', async () => {
  const patient = { ...branch, kind: 'patient_administrative', displayName: 'Jun', phone: '0917 123 4567' };
  const { party } = await partyPrivacyService.createParty(patient);
  expect(await partyPrivacyService.listPatients(branch)).toEqual([party]);
  const { rows } = await mutationAuditService.pageLocal({ ...branch, limit: 5 });
  expect(rows[0]).toMatchObject({
    summary: 'Patient directory viewed (1 records)',
    relatedIds: [party.id],
  });

  await saveCapabilityGrant('shop', { role: 'cashier', capabilities: ['order.view'] });
  await work('cashier');
  await expect(partyPrivacyService.listPatients(branch)).rejects.toThrow(
    'Patient lookup permission is required.',
  );
});

test('a branch without a policy has the careful one, and a session is over after its minutes', async () => {
  const { getClinicPrivacyPolicy, saveClinicPrivacyPolicy, isClinicSessionExpired } = partyPrivacyService;
  const usual = await getClinicPrivacyPolicy(branch);
  expect(usual).toMatchObject({ sessionTimeoutMinutes: 15, maskSensitiveFields: true });
  for (const sessionTimeoutMinutes of [4, 121, Number.NaN]) {
    await expect(saveClinicPrivacyPolicy({ ...usual, sessionTimeoutMinutes })).rejects.toThrow(
      'between 5 and 120',
    );
  }
  await saveClinicPrivacyPolicy({ ...usual, sessionTimeoutMinutes: 5 });
  const policy = await getClinicPrivacyPolicy(branch);
  const ago = (ms: number) => new Date(Date.now() - ms).toISOString();
  expect([
    isClinicSessionExpired(ago(299_000), policy),
    isClinicSessionExpired(ago(301_000), policy),
  ]).toEqual([false, true]);
});

test.each([
  ['09171234567', 'nena@example.com', '•••••••4567', 'n•••@example.com'],
  ['911', 'n@example.com', '911', 'n@example.com'],
  ['', '', undefined, undefined],
])('%s and %s are shown as %s and %s', (phone, email, shownPhone, shownEmail) => {
  expect(partyPrivacyService.maskPatient({ phone, email })).toEqual({ phone: shownPhone, email: shownEmail });
});

test('a desk writes no medical notes', () => {
  expect(partyPrivacyService.validateClinicAdministrativeText('Follow-up at 3 pm')).toBe(true);
  expect(() => partyPrivacyService.validateClinicAdministrativeText('Re-Diagnosed')).toThrow(
    'Solvani phase one',
  );
});
