import { patientRecords } from '@/apps/korvel/offline/clinic/clinicRecords';
import { customers } from '@/apps/korvel/offline/customers/customerBook';
import { orders } from '@/apps/korvel/offline/orders/orderRecords';
import type { Order } from '@/apps/korvel/offline/orders/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { slowOf } from '@/apps/korvel/testing/slowOf';
import { pageOfBillings } from './billings';
import { pageOfRecords } from './medicalRecords';
import { pageOfPatients } from './patients';
import { pageOfVisits, readDays } from './visits';

const branch = { businessId: 'clinic', branchId: 'main' };
const PATIENTS = 10_000;
const VISITS = 100_000;
const updatedAt = '2026-01-01T00:00:00.000Z';

/** Some 40 a day, over seven years. */
function visitOf(index: number): Order {
  const day = new Date(Date.UTC(2020, 0, 1 + Math.floor(index / 40))).toISOString().slice(0, 10);
  const hour = String(8 + (index % 9)).padStart(2, '0');
  const of = { seq: 1, at: updatedAt, deviceId: 'desk' };
  const times = [
    {
      taken: 'lim',
      lineId: `l${index}`,
      name: 'Dr. Lim',
      from: `${day}T${hour}:00`,
      to: `${day}T${hour}:30`,
    },
  ];
  const customer = { customerId: `p${index % PATIENTS}`, customerName: `Patient ${index % PATIENTS}` };
  return {
    ...branch,
    id: `v${index}`,
    kind: 'clinic',
    vertical: 'clinic',
    number: `VIS-${index}`,
    resetEpoch: 0,
    createdAt: updatedAt,
    updatedAt,
    deviceId: 'desk',
    lines: [
      {
        ...of,
        id: `l${index}`,
        catalogItemId: 'check-up',
        productId: 'check-up',
        name: 'Check-up',
        quantity: 1,
        unitPrice: 500,
        inventoryPolicy: 'none',
        itemKind: 'service',
        providerId: 'lim',
      },
    ],
    changes: [{ ...of, id: `c${index}`, far: 0, set: { ...customer, times, stage: 'scheduled' } }],
    sends: [],
    payments: [],
    releases: [],
    turns: [],
    receipts: [],
  };
}

async function fill<R>(count: number, make: (index: number) => R, store: (records: R[]) => Promise<unknown>) {
  for (let from = 0; from < count; from += 2000) {
    await store(Array.from({ length: Math.min(2000, count - from) }, (_, index) => make(from + index)));
  }
}

test('among 10,000 patients and 100,000 visits a day, a search and a record open while somebody stands at the desk', async () => {
  await enterWorkplace({ userId: 'ana', ...branch, role: 'owner', businessVertical: 'clinic' });
  await fill(
    PATIENTS,
    (index) => ({
      ...branch,
      id: `p${index}`,
      customerName: `Patient ${index}`,
      status: 'active' as const,
      updatedAt,
    }),
    (records) =>
      writeTogether((all) =>
        customers.sync.write(
          records.map((record) => ({ record })),
          all,
        ),
      ),
  );
  await fill(VISITS, visitOf, (records) =>
    writeTogether((all) =>
      orders.sync.write(
        records.map((record) => ({ record })),
        all,
      ),
    ),
  );
  await fill(
    VISITS / 5,
    (index) => ({
      ...branch,
      id: `r${index}`,
      patientId: `p${index % PATIENTS}`,
      kind: 'prescription' as const,
      updatedAt,
      createdAt: new Date(index * 60_000).toISOString(),
      issuedAt: '2026-01-01',
      medication: `Medicine ${index % 300}`,
      dosage: '1',
      frequency: 'daily',
    }),
    (records) =>
      writeTogether((all) =>
        patientRecords.sync.write(
          records.map((record) => ({ record })),
          all,
        ),
      ),
  );
  const first = { after: null, limit: 50 };
  const patientId = 'p7123';
  const asked = {
    day: () => readDays(branch, '2026-03-02'),
    patients: () => pageOfPatients(branch, first),
    search: () => pageOfPatients({ ...branch, search: 'patient 7123' }, first),
    visits: () => pageOfVisits({ ...branch, patientId }),
    history: () => pageOfVisits(branch),
    records: () => pageOfRecords({ ...branch, patientId }),
    allRecords: () => pageOfRecords({ ...branch, kind: 'prescription' }),
    foundRecords: () => pageOfRecords({ ...branch, search: 'medicine 299' }),
    bills: () => pageOfBillings({ ...branch, patientId }),
  };
  expect((await readDays(branch, '2026-03-02')).visits).toHaveLength(40);
  expect((await pageOfVisits({ ...branch, patientId })).records).toHaveLength(10);
  // They take some 10 ms here. Without its index each of them takes a second.
  expect(await slowOf(asked, 150)).toEqual({});
}, 300_000);
