import { clinicPrivacyPolicies } from '@/apps/korvel/offline/clinic/clinicRecords';
import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import type { ClinicPrivacyPolicy } from '@/apps/korvel/offline/clinic/types';
import { customerById, customers } from '@/apps/korvel/offline/customers/customerBook';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import { keepParty } from '@/apps/korvel/offline/editions/editionRecords';
import { type Together, within } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { withOwnAlone } from '@/apps/korvel/services/clinic/patients';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { carryOut } from '@/apps/korvel/services/session/rights/carryOut';
import { requireRight, whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { hasCapability } from './capabilities';

/** A customer whom records of an edition are about. */
export interface Party extends Pick<Customer, 'businessId' | 'phone' | 'email'> {
  /** The customer's id: a gym's plans, visits and sales name one person by one id. */
  id: string;
  kind: string;
  displayName: string;
}

export interface PartyInput extends Omit<Party, 'id'> {
  /** The branch in which a customer is entered who is not on file yet. */
  branchId?: string;
  /** The customer who was chosen: nobody is looked for by name then. */
  customerId?: string;
}

const partyOf = (kind: string, { id, businessId, customerName, phone, email }: Customer): Party => ({
  id,
  businessId,
  kind,
  displayName: customerName,
  phone,
  email,
});

const MINUTE_MS = 60_000;
const CLINICAL = /diagnos|symptom|prescri|medication|treatment|clinical note|medical history/i;

export const partyPrivacyService = {
  /** Finds or enters a party. Who it is, the customer book decides. `duplicate`: they were on file as this kind before. */
  async createParty(input: PartyInput, given?: Together): Promise<{ party: Party; duplicate: boolean }> {
    const { businessId, branchId, kind, displayName, phone, email, customerId } = input;
    if (!businessId || !displayName.trim()) {
      throw new UserActionError('Business and display name are required.');
    }
    if (!given) await requireRight('customers.manage', 'pos.use');
    return within(given, async (together) => {
      const person = { businessId, branchId, customerName: displayName, phone, email };
      const customer = customerId
        ? await customerById(customerId, together)
        : await customerService.findOrCreateCustomer(person, together);
      if (!customer) throw new UserActionError('Customer was not found.');
      const isNew = await keepParty({ businessId, kind, customerId: customer.id }, together);
      return { party: partyOf(kind, customer), duplicate: !isNew };
    });
  },

  async getClinicPrivacyPolicy({ businessId, branchId }: BranchScope): Promise<ClinicPrivacyPolicy> {
    const usual = {
      sessionTimeoutMinutes: 15,
      maskSensitiveFields: true,
      exportRequiresManagerApproval: true,
      screenshotProtection: true,
      prohibitClinicalFreeText: true as const,
    };
    const stored = await clinicPrivacyPolicies.get({ businessId }, branchId);
    return stored ?? { ...usual, id: branchId, businessId, branchId, updatedAt: new Date().toISOString() };
  },

  async saveClinicPrivacyPolicy(
    policy: Omit<ClinicPrivacyPolicy, 'id' | 'updatedAt' | 'prohibitClinicalFreeText'>,
  ): Promise<ClinicPrivacyPolicy> {
    const { branchId, sessionTimeoutMinutes: minutes } = policy;
    if (!(minutes >= 5 && minutes <= 120)) {
      throw new UserActionError('Clinic session timeout must be between 5 and 120 minutes.');
    }
    await requireRight('settings.manage');
    const stored: ClinicPrivacyPolicy = {
      ...policy,
      id: branchId,
      prohibitClinicalFreeText: true,
      updatedAt: new Date().toISOString(),
    };
    const [saved = stored] = await clinicPrivacyPolicies.save([stored]);
    return saved;
  },

  /** Lists the patients whom the user may see, as the clinic's own page does, and writes into the trail that they looked. */
  async listPatients({ businessId, branchId }: BranchScope): Promise<Party[]> {
    const kind = 'patient_administrative';
    const viewer = await whoMay(clinicRights.view);
    if (!viewer || !(await hasCapability(businessId, viewer.role, 'patient.lookup'))) {
      throw new UserActionError('Patient lookup permission is required.');
    }
    const seen = { ...(await withOwnAlone({ businessId, branchId })), order: 'name' };
    return carryOut({
      right: clinicRights.view,
      work: async (_, together) =>
        (await customers.find({ businessId }, seen, together)).map((customer) => partyOf(kind, customer)),
      event: (patients) => ({
        businessId,
        branchId,
        eventType: 'patient_directory_viewed',
        module: 'Patients',
        action: 'Patients looked up',
        entityType: 'patient_directory',
        entityId: branchId,
        summary: fillText('Patient directory viewed ({count} records)', { count: patients.length }),
        relatedIds: patients.map(({ id }) => id),
      }),
    });
  },

  /** Hides most of a number and an address, for a screen that others can read. */
  maskPatient: <P extends Pick<Party, 'phone' | 'email'>>(party: P): P => ({
    ...party,
    phone: party.phone?.replace(/.(?=.{4})/gsu, '•') || undefined,
    email: party.email?.replace(/^(.).+(@[^@]+)$/su, '$1•••$2') || undefined,
  }),

  validateClinicAdministrativeText(text?: string): true {
    if (!CLINICAL.test(text ?? '')) return true;
    throw new UserActionError(
      'Clinical or medical notes are not allowed in Solvani phase one. Use administrative labels only.',
    );
  },

  isClinicSessionExpired: (
    lastActivityAt: string,
    { sessionTimeoutMinutes }: Pick<ClinicPrivacyPolicy, 'sessionTimeoutMinutes'>,
  ): boolean => Date.now() - Date.parse(lastActivityAt) > sessionTimeoutMinutes * MINUTE_MS,
};
