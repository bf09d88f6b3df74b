import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { newUuid } from '@/platform/values/newUuid';
import {
  type EquipmentPreset,
  equipmentOf,
  historyOf,
  type PlenboHistoryPreset,
  type PlenboSavedSignature,
  preparersOf,
  type QuotationTermsTemplate,
  savedSignatures,
  servicePresets,
  termsOf,
} from './quotationStores';

const builtIn = (id: string, name: string, terms: QuotationTermsTemplate['terms']) => ({
  id,
  name,
  terms,
  savedAt: '',
});

const TERMS: readonly QuotationTermsTemplate[] = [
  builtIn('standard', 'Standard quotation', {
    paymentTerms: 'Payment: As per agreed terms.',
    completionSchedule: 'Availability and delivery: Upon job completion, subject to stock availability.',
    warrantyNotes:
      'Quoted parts and services are covered only by the applicable supplier or service warranty. Prices are valid for 30 days unless stated otherwise.',
  }),
  builtIn('repair', 'Repair and maintenance', {
    paymentTerms: 'Payment: 50% upon approval; balance upon completion unless otherwise agreed.',
    completionSchedule: 'Repair work starts after customer approval and parts availability are confirmed.',
    warrantyNotes:
      'Warranty covers the completed repair only and excludes damage caused by misuse, accident, or unauthorized modification.',
  }),
  builtIn('parts', 'Parts supply', {
    paymentTerms: 'Payment is due before release of parts unless an approved account arrangement applies.',
    completionSchedule: 'Items are released upon payment and stock confirmation.',
    warrantyNotes:
      'Parts warranty follows the manufacturer’s terms. Electrical and installed parts are not returnable once used.',
  }),
];

const SERVICES: readonly string[] = [
  'Preventive Maintenance Service, Replace Parts, Repair Errors',
  'Preventive Maintenance Service',
  'Replace Parts',
  'Repair Errors',
];

const tidy = (text: string) => text.trim().replace(/\s+/g, ' ');
const isSame = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

export const loadPlenboTermsTemplates = async (branchId: string): Promise<QuotationTermsTemplate[]> => [
  ...TERMS,
  ...(await termsOf.of(branchId).load()),
];

export async function savePlenboTermsTemplate(
  branchId: string,
  name: string,
  terms: QuotationTermsTemplate['terms'],
): Promise<QuotationTermsTemplate> {
  const savedAt = new Date().toISOString();
  const saved = { id: newUuid(), name: name.trim().slice(0, 60) || 'Saved terms', terms, savedAt };
  await termsOf.of(branchId).update((before) => [saved, ...before].slice(0, 20));
  return saved;
}

export const loadPlenboPreparers = (branchId: string): Promise<readonly string[]> =>
  preparersOf.of(branchId).load();

export function savePlenboPreparer(branchId: string, typed: string): Promise<readonly string[]> {
  const name = tidy(typed).slice(0, 80);
  return preparersOf
    .of(branchId)
    .update((before) =>
      name ? [name, ...before.filter((known) => !isSame(known, name))].slice(0, 30) : before,
    );
}

const withBuiltIn = (own: readonly string[] = []) => [...new Set([...SERVICES, ...own])];

export const loadPlenboServicePresets = async (branchId: string): Promise<string[]> =>
  withBuiltIn((await servicePresets.load())[branchId]);

export async function savePlenboServicePreset(branchId: string, typed: string): Promise<string[]> {
  const text = tidy(typed);
  if (!text) throw new UserActionError('Enter the custom service description first.');
  const all = await servicePresets.update((before) => {
    const others = (before[branchId] ?? []).filter((known) => !isSame(known, text));
    return { ...before, [branchId]: [text, ...others].slice(0, 40) };
  });
  return withBuiltIn(all[branchId]);
}

export const loadPlenboEquipmentPresets = (branchId: string): Promise<readonly EquipmentPreset[]> =>
  equipmentOf.of(branchId).load();

export function savePlenboEquipmentPreset(
  branchId: string,
  { name: typed, type, brand, model, serialNumber, notes }: Omit<EquipmentPreset, 'id' | 'savedAt'>,
): Promise<readonly EquipmentPreset[]> {
  const name = typed.trim() || 'Equipment / Job';
  const said = (text: string | undefined) => text?.trim() || undefined;
  const preset: EquipmentPreset = {
    id: newUuid(),
    name,
    type: type || 'equipment',
    savedAt: new Date().toISOString(),
    brand: said(brand),
    model: said(model),
    serialNumber: said(serialNumber),
    notes: said(notes),
  };
  return equipmentOf
    .of(branchId)
    .update((before) => [preset, ...before.filter((known) => !isSame(known.name, name))].slice(0, 30));
}

export const loadPlenboHistoryPresets = (branchId: string): Promise<readonly PlenboHistoryPreset[]> =>
  historyOf.of(branchId).load();

/** One at most is the default: the one that was saved as such last. */
export async function savePlenboHistoryPreset(
  branchId: string,
  { name, columns, isDefault }: Pick<PlenboHistoryPreset, 'name' | 'columns' | 'isDefault'>,
): Promise<PlenboHistoryPreset> {
  const createdAt = new Date().toISOString();
  const saved = { id: newUuid(), name: name.trim(), columns, isDefault, createdAt };
  await historyOf
    .of(branchId)
    .update((before) =>
      [saved, ...before.map((known) => (isDefault ? { ...known, isDefault: false } : known))].slice(0, 30),
    );
  return saved;
}

export const loadPlenboSavedSignatures = async (branchId: string): Promise<PlenboSavedSignature[]> =>
  (await savedSignatures.load()).filter((signature) => signature.branchId === branchId);

export async function savePlenboSavedSignature({
  id,
  branchId,
  signatureFileRef,
  ...typed
}: Pick<PlenboSavedSignature, 'branchId' | 'name' | 'title' | 'signatureFileRef'> & {
  id?: string;
}): Promise<PlenboSavedSignature> {
  const name = typed.name.trim();
  if (!name) throw new UserActionError('Enter the signatory name.');
  if (!signatureFileRef.startsWith('data:image/')) {
    throw new UserActionError('Draw the signature before saving it.');
  }
  const now = new Date().toISOString();
  const title = typed.title?.trim() || undefined;
  let saved: PlenboSavedSignature = {
    id: newUuid(),
    branchId,
    name,
    title,
    signatureFileRef,
    createdAt: now,
    updatedAt: now,
  };
  await savedSignatures.update((before) => {
    const known = before.find((each) => each.id === id && each.branchId === branchId);
    if (known) saved = { ...saved, id: known.id, createdAt: known.createdAt };
    return [saved, ...before.filter((each) => each.id !== saved.id)].slice(0, 100);
  });
  return saved;
}

export const deletePlenboSavedSignature = (branchId: string, id: string): Promise<unknown> =>
  savedSignatures.update((before) => before.filter((each) => each.id !== id || each.branchId !== branchId));
