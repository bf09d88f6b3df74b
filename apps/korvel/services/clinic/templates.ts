/*
 * Gives a clinic its first document templates, and lists and stores the ones it uses. Filling in
 * can be repeated: ids are looked up, and layouts whose id is missing are saved with version 1.
 * Saving under a known id raises the version. Listing doesn't fill in the defaults itself, so
 * `ensureDefaultTemplates` has to run first for them to appear.
 */
import { clinicalTemplates } from '@/apps/korvel/offline/clinic/clinicRecords';
import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import type { ClinicalTemplate, TemplateField, TemplateFieldType } from '@/apps/korvel/offline/clinic/types';
import { writeTogether } from '@/apps/korvel/offline/store/businessFile';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireRight, whoMay } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { namedUuid } from '@/platform/values/namedUuid';
import { newUuid } from '@/platform/values/newUuid';
import { searchForm } from '@/platform/values/searchForm';

type Layout = Pick<ClinicalTemplate, 'name' | 'kind' | 'fields' | 'headerText' | 'footerText'>;

const needed = (id: string, label: string, type: TemplateFieldType): TemplateField => ({
  id,
  label,
  type,
  required: true,
});
const optional = (id: string, label: string, type: TemplateFieldType): TemplateField => ({
  id,
  label,
  type,
  required: false,
});

/**
 * The name of a layout is part of its id. After a rename here the old id is no longer looked for,
 * so a branch that has the template would get a second one beside it. Changed fields or texts, on
 * the other hand, don't reach a branch that has it already.
 */
const DEFAULT_CLINIC_TEMPLATES: readonly Layout[] = [
  {
    name: 'General Diagnosis Result',
    kind: 'diagnosis',
    headerText: 'CLINICAL DIAGNOSIS',
    footerText: 'This document is part of the patient clinical record.',
    fields: [
      needed('clinical-findings', 'Clinical Findings', 'long_text'),
      needed('diagnosis', 'Diagnosis', 'long_text'),
      optional('recommendations', 'Recommendations / Follow-up', 'long_text'),
    ],
  },
  {
    name: 'Laboratory Result',
    kind: 'laboratory_result',
    headerText: 'LABORATORY RESULT',
    footerText: 'Results must be interpreted by an authorized healthcare professional.',
    fields: [
      needed('specimen', 'Specimen', 'text'),
      needed('collection-date', 'Collection Date', 'date'),
      needed('results', 'Test Results', 'table'),
      optional('interpretation', 'Interpretation', 'long_text'),
    ],
  },
  {
    name: 'Medical Certificate',
    kind: 'medical_certificate',
    headerText: 'MEDICAL CERTIFICATE',
    footerText: 'Issued upon the patient’s request for the stated purpose.',
    fields: [
      needed('examined-date', 'Date Examined', 'date'),
      needed('certification', 'Certification', 'long_text'),
      optional('rest-days', 'Recommended Rest / Restrictions', 'text'),
    ],
  },
  {
    name: 'Referral Letter',
    kind: 'referral',
    headerText: 'PATIENT REFERRAL',
    footerText: 'Please coordinate with the referring clinic for clarification.',
    fields: [
      needed('referred-to', 'Referred To', 'text'),
      needed('reason', 'Reason for Referral', 'long_text'),
      needed('summary', 'Clinical Summary', 'long_text'),
    ],
  },
  {
    name: 'Prescription',
    kind: 'prescription',
    headerText: 'PRESCRIPTION',
    fields: [
      needed('medications', 'Medication / Strength / Instructions', 'table'),
      optional('notes', 'Additional Instructions', 'long_text'),
    ],
  },
  {
    name: 'Patient Consent',
    kind: 'consent',
    headerText: 'PATIENT CONSENT',
    footerText: 'The signed consent is retained in the patient record.',
    fields: [
      needed('procedure', 'Procedure / Service', 'text'),
      needed('consent-details', 'Consent Details', 'long_text'),
      needed('patient-signature', 'Patient / Representative Signature', 'signature'),
    ],
  },
];

/** Made of branch and name: two tablets that begin apart make six templates, not twelve. */
const idOf = ({ businessId, branchId }: BranchScope, { name }: Layout) =>
  namedUuid('clinical template', businessId, branchId, name);

/**
 * Makes the templates that a clinic begins with, as soon as somebody who may write them looks. One that was
 * changed or put away stays so.
 */
export async function ensureDefaultTemplates({ businessId, branchId }: BranchScope): Promise<void> {
  // A user who may not write templates passes through without an error, and nothing is made.
  if (!(await whoMay(clinicRights.records))) return;
  await writeTogether(async (together) => {
    const ids = DEFAULT_CLINIC_TEMPLATES.map((layout) => idOf({ businessId, branchId }, layout));
    // Looked up by id, without regard to `active` or `archivedAt`, so a template that was put away
    // counts as present and isn't made again.
    const known = new Set(
      (await clinicalTemplates.getMany({ businessId }, ids, together)).map(({ id }) => id),
    );
    const now = new Date().toISOString();
    // With four of the six on file, two records come out; with all six, the list is empty. `ids`
    // runs parallel to the layouts, hence the index. The fields are copied into a new array
    // because the layout's own list is shared between branches.
    const missing = DEFAULT_CLINIC_TEMPLATES.flatMap((layout, index): ClinicalTemplate[] => {
      const id = ids[index] ?? '';
      const dates = { createdAt: now, updatedAt: now };
      return known.has(id)
        ? []
        : [
            {
              ...layout,
              ...dates,
              id,
              businessId,
              branchId,
              version: 1,
              active: true,
              fields: [...layout.fields],
            },
          ];
    });
    await clinicalTemplates.save(missing, together);
  });
}

/** The templates in use, by name. */
export async function listTemplates(branch: BranchScope): Promise<ClinicalTemplate[]> {
  const found = await clinicalTemplates.find(branch);
  // Either mark is enough to take a template off the list: an archive date, or `active` being
  // false. The sort works on the new array that the filter returns, and compares names in their
  // search form.
  return found
    .filter(({ archivedAt, active }) => !archivedAt && active)
    .sort((a, b) => searchForm(a.name).localeCompare(searchForm(b.name)));
}

/**
 * Name, kind and fields have to be given even for a change; an id, `active` or `archivedAt` that
 * is left out is filled in when saving.
 */
export type TemplateInput = BranchScope &
  Layout &
  Partial<Pick<ClinicalTemplate, 'id' | 'active' | 'archivedAt'>>;

/** Stores a template. Records that were written on it before keep it as it was then. */
export async function saveTemplate({ id = newUuid(), ...input }: TemplateInput): Promise<ClinicalTemplate> {
  const name = input.name.trim();
  if (!name) throw new UserActionError('Template name is required.');
  await requireRight(clinicRights.records);
  const known = await clinicalTemplates.get(input, id);
  const now = new Date().toISOString();
  // The order of the spreads decides: defaults, then the stored record, then the input. So
  // `createdAt` survives a change, while id, name, version and fields are set last and win over
  // both. A template at version 3 is saved as 4; one whose id isn't on file starts at 1.
  const template: ClinicalTemplate = {
    active: true,
    createdAt: now,
    updatedAt: now,
    ...known,
    ...input,
    id,
    name,
    version: known ? known.version + 1 : 1,
    fields: input.fields.map((field) => ({ ...field, label: field.label.trim() })),
  };
  return (await clinicalTemplates.save([template]))[0] ?? template;
}
