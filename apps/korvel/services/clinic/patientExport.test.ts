import { patientEvents } from '@/apps/korvel/offline/clinic/clinicRecords';
import { forgetCopies } from '@/apps/korvel/offline/clinic/patientFilePlace';
import { saveLocalPasswordVerifier } from '@/apps/korvel/services/session/login/offlinePassword';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { setVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { registerOwnerBusinessSnapshot } from '@/apps/korvel/services/workspace/ownerBusinesses';
import { cacheDirectory, list, readText } from '@/platform/storage/files';
import { prescribe } from './medicalRecords';
import { exportPatient } from './patientExport';
import { savePatient } from './patients';

const branch = { businessId: 'clinic', branchId: 'main' };
const email = 'ana@klinika.example';
const enter = (role: 'owner' | 'cashier') =>
  enterWorkplace({ userId: role, email, ...branch, role, businessVertical: 'clinic' });

test('a history leaves the clinic behind password and PIN, without records for who may not read them', async () => {
  await enter('owner');
  await saveLocalPasswordVerifier(email, 'gamot2024');
  const { patient } = await savePatient({ ...branch, displayName: 'Luz "Lulu" Reyes' });
  if (!patient) throw new Error('Nobody else is on file.');
  const medicine = { medication: 'Amoxicillin', dosage: '1 capsule', frequency: 'daily' };
  await prescribe({ ...branch, patientId: patient.id }, medicine);
  const given = { password: 'gamot2024', pin: '2468' };
  await expect(exportPatient(patient, { ...given, password: 'x' })).rejects.toThrow('did not match');
  await expect(exportPatient(patient, given)).rejects.toThrow('Configure the Owner PIN');
  await setVoidPin('2468');
  await expect(exportPatient(patient, { ...given, pin: '1111' })).rejects.toThrow('Manager approval failed.');

  const written = async () => {
    const [file = ''] = await list(`${await cacheDirectory()}clinic/`);
    return readText(file);
  };
  await exportPatient(patient, given);
  expect(await written()).toContain('Luz ""Lulu"" Reyes');
  expect(await written()).toContain('Amoxicillin - 1 capsule daily');
  await enter('cashier');
  await exportPatient(patient, given);
  expect(await written()).not.toContain('Amoxicillin');
  await forgetCopies();
  expect((await list(await cacheDirectory())).filter((uri) => uri.includes('history'))).toEqual([]);
  const exported = { where: 'patient = ?', params: [patient.id] };
  const actions = (await patientEvents.find(branch, exported)).map(({ action }) => action).sort();
  expect(actions).toEqual(['patient_exported', 'patient_exported', 'prescription_added']);
});

test('where nobody has a password the PIN stands before a history, and elsewhere nobody gets past theirs by four digits', async () => {
  const without = { businessId: 'no-account', branchId: 'main' };
  const owner = { ownerUserId: 'ana', ownerName: 'Ana', ownerEmail: '', branchName: 'Main' };
  const business = { businessName: 'Klinika', businessType: 'clinic', country: 'PH', currency: 'PHP' };
  await registerOwnerBusinessSnapshot({ ...without, ...owner, ...business, timezone: 'Asia/Manila' });
  await saveLocalPasswordVerifier(email, 'gamot2024');
  await enterWorkplace({ userId: 'ana', ...without, role: 'owner', businessVertical: 'clinic' });
  await setVoidPin('2468');
  const { patient } = await savePatient({ ...without, displayName: 'Bea Santos' });
  if (!patient) throw new Error('Nobody else is on file.');
  await expect(exportPatient(patient, { password: '', pin: '1111' })).rejects.toThrow('approval failed');
  await exportPatient(patient, { password: '', pin: '2468' });

  const ben = { userId: 'ben', ...branch, role: 'cashier', businessVertical: 'clinic' } as const;
  for (const address of [undefined, 'ben@klinika.example']) {
    await enterWorkplace({ ...ben, email: address, atMost: 'quick_pin' });
    await expect(exportPatient({ ...patient, ...branch }, { password: '', pin: '2468' })).rejects.toThrow(
      'Log in with your own account',
    );
  }
});
