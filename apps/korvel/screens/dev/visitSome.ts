/*
 * Sets up a clinic from nothing: doctors, services, a room, a blocked lunch hour, today's visits
 * at different stages and two requests for a later time. The parts build on each other, so doctors
 * and services are stored before the visits that refer to them by id. One patient also gets a full
 * record through treat, with prescriptions, a signed result and a consent form. A branch that
 * already has a doctor is left as it is.
 */
import type { VisitStatus } from '@/apps/korvel/offline/orders/visitStages';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { bookVisit, moveVisit } from '@/apps/korvel/services/clinic/bookings';
import { listClinicServices, saveClinicService } from '@/apps/korvel/services/clinic/clinicServices';
import { prescribe, saveForm, saveResult } from '@/apps/korvel/services/clinic/medicalRecords';
import { type Patient, savePatient } from '@/apps/korvel/services/clinic/patients';
import { listProviders, saveProvider, usualHours } from '@/apps/korvel/services/clinic/providers';
import { blockTime, saveRequest, saveResource } from '@/apps/korvel/services/clinic/schedule';
import { ensureDefaultTemplates, listTemplates } from '@/apps/korvel/services/clinic/templates';
import { roleManagementService } from '@/apps/korvel/services/session/rights/roleManagementService';
import { businessDateIn } from '@/platform/values/businessDate';
import { newUuid } from '@/platform/values/newUuid';

/**
 * Service and doctor are positions in the two lists built in visitSome, so their order there must
 * not change. The statuses are the moves made after booking, in order; a row without them stays as
 * booked. Visits of one doctor don't overlap: the 40 minutes from 09:00 end at 09:40, before that
 * doctor's next one at 10:00.
 */
const DAY: ReadonlyArray<
  readonly [name: string, time: string, service: number, doctor: number, ...VisitStatus[]]
> = [
  ['Sofia Cruz', '08:30', 0, 0, 'checked_in', 'in_service', 'completed'],
  ['Maria Santos', '09:00', 1, 0, 'checked_in', 'in_service'],
  ['Jun-jun Dela Cruz', '09:30', 2, 1, 'checked_in'],
  ['Lola Cora Mendoza', '10:00', 0, 0, 'checked_in'],
  ['Ate Luz Villanueva', '10:30', 0, 0],
  ['Mang Ramon Tan', '11:00', 2, 1],
  ['Liza Manalo', '14:00', 3, 0],
];

/** A clinic's day, some of it over, and who waits for a time. */
export async function visitSome(branch: BranchScope): Promise<void> {
  if ((await listProviders(branch)).length > 0) return;
  await roleManagementService.setRoleActive('vertical_operator', true, branch);
  // The visits are booked for today, whichever weekday that is, so hours for weekday 0 are added
  // to the usual ones.
  const everyDay = [...usualHours(), { weekday: 0, startsAt: '08:00', endsAt: '17:00' }];
  // Saved one after the other; position 0 and 1 are what the rows of DAY point to.
  const doctors = [
    await saveProvider({
      ...branch,
      displayName: 'Dr. Reyes',
      title: 'General medicine',
      availability: everyDay,
      licenseNumber: '0098213',
      // This is whoever looks at a page as a doctor.
      userId: 'look-vertical_operator',
    }),
    await saveProvider({ ...branch, displayName: 'Dr. Lim', title: 'Dentist', availability: everyDay }),
  ];
  for (const [name, price, durationMinutes] of [
    ['Consultation', 500, 30],
    ['Prenatal check-up', 700, 40],
    ['Dental cleaning', 1200, 30],
    ['ECG', 650, 20],
  ] as const) {
    const kind = name === 'ECG' ? 'laboratory' : 'service';
    await saveClinicService({ ...branch, kind, name, price, durationMinutes });
  }
  // Reads the services back to get their ids, and puts them in the order that DAY counts on,
  // whatever order the list comes in. A name that isn't found leaves undefined in its place.
  const all = await listClinicServices(branch);
  const services = ['Consultation', 'Prenatal check-up', 'Dental cleaning', 'ECG'].map((name) =>
    all.find((service) => service.name === name),
  );
  const room = await saveResource({ ...branch, name: 'Room 1', kind: 'room' });
  const date = businessDateIn(0);
  // No visit of DAY runs into this hour: the last one of the morning begins at 11:00 and lasts 30
  // minutes, and the next begins at 14:00.
  await blockTime({ ...branch, date, startTime: '12:00', endTime: '13:00', reason: 'Lunch' });
  for (const [index, [displayName, startTime, service, doctor, ...steps]] of DAY.entries()) {
    const { patient } = await savePatient({ ...branch, displayName, phone: `0917 555 ${2000 + index}` });
    const serviceId = services[service]?.id;
    // Ends the whole filling and not just this visit, so the requests below are not saved either.
    if (!patient || !serviceId) return;
    const { id: orderId } = await bookVisit({
      ...branch,
      id: newUuid(),
      patient,
      date,
      startTime,
      lines: [{ id: newUuid(), serviceId, providerId: doctors[doctor]?.id }],
      ...(displayName.startsWith('Lola') && { resourceIds: [room.id], externalReference: 'LOA-77120' }),
    });
    // Each move waits for the one before, so the visit passes through its stages in turn.
    for (const step of steps) await moveVisit({ ...branch, orderId }, step);
    // The name decides: the one patient whose name begins with Lola has the room and the reference
    // number above, and gets the long record.
    if (displayName.startsWith('Lola')) await treat(patient);
  }
  const [service] = services;
  if (!service) return;
  // What both requests share: the branch and the first service, which is the consultation.
  const wanted = { ...branch, serviceIds: [service.id], serviceNames: [service.name] };
  // Waits for any day from tomorrow to the fifth day from now.
  await saveRequest({
    ...wanted,
    kind: 'waitlist',
    patientName: 'Carlo Diaz',
    patientPhone: '0917 555 3000',
    from: businessDateIn(1),
    until: businessDateIn(5),
    priority: 'urgent',
  });
  // Wants one certain day and hour, so from and until are the same date.
  await saveRequest({
    ...wanted,
    kind: 'booking',
    patientName: 'Nena Flores',
    startTime: '15:00',
    from: businessDateIn(2),
    until: businessDateIn(2),
    source: 'phone_call',
  });
}

/** Somebody with years of papers. */
async function treat(patient: Patient) {
  // Keeps the name and phone of the first save, because the second one below sends them again
  // together with the new details.
  const { businessId, branchId, id: patientId, displayName, phone } = patient;
  const branch = { businessId, branchId };
  // The id makes this a change to the patient just booked instead of a second patient.
  await savePatient({
    ...branch,
    id: patientId,
    displayName,
    phone,
    sex: 'Female',
    birthDate: '1954-03-04',
    address: '14 Mabini St., Poblacion',
    emergencyContactName: 'Ana Mendoza',
    emergencyContactPhone: '0917 555 0190',
    messengerProfile: '@lolacora',
    insuranceProvider: 'Maharlika HMO',
    insuranceMemberId: '12-0456',
    insuranceValidUntil: '2026-12-31',
    privacyNoticeAcceptedAt: new Date().toISOString(),
  });
  // Finds the doctor who is tied to a user. Only the first of the two was saved with a userId, so
  // the papers below carry that doctor's name.
  const provider = (await listProviders(branch)).find(({ userId }) => userId);
  const of = { ...branch, patientId };
  for (const [medication, strength, frequency] of [
    ['Losartan', '50 mg', 'once daily'],
    ['Amlodipine', '5 mg', 'every night'],
  ] as const) {
    await prescribe(of, {
      medication,
      strength,
      dosage: '1 tablet',
      frequency,
      duration: '30 days',
      provider,
    });
  }
  // Has to run before the list is read, so that a new clinic has templates to choose from.
  await ensureDefaultTemplates(branch);
  const templates = await listTemplates(branch);
  const template = templates.find(({ kind }) => kind === 'diagnosis');
  const consent = templates.find(({ kind }) => kind === 'consent');
  // Without both templates neither the result nor the form is saved; the details and prescriptions
  // above stay.
  if (!template || !consent) return;
  const answers = {
    'clinical-findings': 'BP 150/90, regular heart rhythm',
    diagnosis: 'Hypertension, stage 1',
    recommendations: 'Less salt, 30 minutes of walking a day. Back in a month.',
  };
  const by = { providerName: provider?.displayName, signatureName: provider?.displayName };
  await saveResult(of, { ...by, template, answers }, true);
  // The form gets the wording and fields of the template themselves, and starts without any
  // answers.
  const { name: templateName, headerText, footerText, fields } = consent;
  const texts = { templateName, templateHeaderText: headerText, templateFooterText: footerText };
  await saveForm(of, { ...texts, fields, answers: {} });
}
