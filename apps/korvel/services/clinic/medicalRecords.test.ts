import { patientEvents, patientRecords } from '@/apps/korvel/offline/clinic/clinicRecords';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { readBytes } from '@/platform/storage/files';
import {
  addFile,
  historyOf,
  openFile,
  pageOfRecords,
  prescribe,
  saveResult,
  templateOf,
} from './medicalRecords';
import { saveProvider } from './providers';
import { ensureDefaultTemplates, listTemplates, saveTemplate } from './templates';

const branch = { businessId: 'clinic', branchId: 'main' };
const patient = { ...branch, patientId: 'luz' };
const enter = (role: 'owner' | 'branch_sales_manager' | 'cashier') =>
  enterWorkplace({ userId: role, ...branch, role, businessVertical: 'clinic' });

beforeEach(() => enter('owner'));

test('what is written stays: a draft goes on in another, and a final result counts until its amendment is final', async () => {
  await ensureDefaultTemplates(branch);
  const template = (await listTemplates(branch)).find(({ kind }) => kind === 'diagnosis');
  if (!template) throw new Error('A clinic begins with one.');
  const answers = { 'clinical-findings': 'Fever', diagnosis: 'Dengue' };
  const draft = await saveResult(patient, { template, answers: { diagnosis: '' } }, false);
  await expect(saveResult(patient, { template, answers: {}, amendedFromId: draft.id }, true)).rejects.toThrow(
    'Clinical Findings is required.',
  );
  const final = await saveResult(patient, { template, answers, amendedFromId: draft.id }, true);
  const shown = async () =>
    (await pageOfRecords({ ...branch, kind: 'result' })).records.map(({ id, status }) => [id, status]);
  expect(await shown()).toEqual([[final.id, 'final']]);

  await enter('branch_sales_manager');
  const corrected = { template: templateOf(final), answers: { ...answers, diagnosis: 'Flu' } };
  const amendment = await saveResult(patient, { ...corrected, amendedFromId: final.id }, false);
  await expect(saveResult(patient, { ...corrected, amendedFromId: amendment.id }, true)).rejects.toThrow(
    'Your role does not allow this action.',
  );
  expect(await shown()).toEqual([
    [amendment.id, 'draft'],
    [final.id, 'final'],
  ]);
  await enter('owner');
  const last = await saveResult(patient, { ...corrected, amendedFromId: amendment.id }, true);
  expect(await shown()).toEqual([[last.id, 'final']]);
  // Another doctor had the first one open all the while.
  await expect(saveResult(patient, { ...corrected, amendedFromId: final.id }, true)).rejects.toThrow(
    'newer version',
  );
  expect((await historyOf(last)).map(({ id }) => id)).toEqual([last.id, amendment.id, final.id, draft.id]);
  expect(JSON.stringify(await patientEvents.find(branch))).not.toMatch(/Fever|Dengue|Flu|Diagnosis/);
});

test('a doctor finalizes under their own name alone', async () => {
  await roleManagementService.setRoleActive('vertical_operator', true, branch);
  await ensureDefaultTemplates(branch);
  const template = (await listTemplates(branch)).find(({ kind }) => kind === 'referral');
  if (!template) throw new Error('A clinic begins with one.');
  const answers = Object.fromEntries(template.fields.map(({ id }) => [id, 'X']));
  const finalize = (providerName?: string) => saveResult(patient, { template, answers, providerName }, true);
  const asDoctor = { userId: 'reyes-account', ...branch, role: 'vertical_operator' } as const;
  await enterWorkplace({ ...asDoctor, businessVertical: 'clinic' });
  await expect(finalize('Dr. Reyes')).rejects.toThrow('connected service-provider profile');
  await enter('owner');
  await saveProvider({ ...branch, displayName: 'Dr. Reyes', userId: 'reyes-account' });
  await enterWorkplace({ ...asDoctor, businessVertical: 'clinic' });
  await expect(finalize('Dr. Lim')).rejects.toThrow('connected service-provider profile');
  expect(await finalize()).toMatchObject({ status: 'final', providerName: 'Dr. Reyes' });
});

test('a cashier reads and writes nothing medical', async () => {
  const amoxicillin = { medication: 'Amoxicillin', dosage: '1 capsule', frequency: '3 times a day' };
  await prescribe(patient, amoxicillin);
  expect((await pageOfRecords({ ...branch, search: 'amox' })).records).toHaveLength(1);
  await enter('cashier');
  await expect(pageOfRecords(branch)).rejects.toThrow('Your role');
  await expect(prescribe(patient, amoxicillin)).rejects.toThrow('Your role');
});

test('a file lies in the folder of its patient and record, whatever it is called, and in pieces that its record names', async () => {
  const bytes = new Uint8Array(1_200_000).fill(7);
  const scan = { about: 'laboratory' as const, fileName: '../scan.PDF', mimeType: '', bytes };
  const [one, other] = [await addFile(patient, scan), await addFile({ ...branch, patientId: 'bea' }, scan)];
  expect(one.pieces).toHaveLength(3);
  const address = await openFile(one);
  expect(address).toMatch(new RegExp(`korvel/clinic/clinic/main/luz/${one.id}/file\\.pdf$`));
  expect(await openFile(other)).not.toBe(address);
  expect((await readBytes(address)).length).toBe(bytes.length);
  const text = { ...scan, fileName: 'notes.txt', mimeType: 'text/plain' };
  await expect(addFile(patient, text)).rejects.toThrow('Choose a JPEG');
  await expect(addFile(patient, { ...scan, bytes: new Uint8Array(20_971_521) })).rejects.toThrow('20 MB');
  expect(await patientRecords.count(branch, { where: "kind = 'file'" })).toBe(2);
});

test('two tablets that begin a clinic make six templates; one that was changed stays changed', async () => {
  await ensureDefaultTemplates(branch);
  const [first] = await listTemplates(branch);
  if (!first) throw new Error('There are six.');
  expect(await saveTemplate({ ...first, name: 'Findings' })).toMatchObject({ version: 2 });
  await ensureDefaultTemplates(branch);
  expect(await listTemplates(branch)).toHaveLength(6);
});
