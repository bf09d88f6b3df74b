import { numberingPolicies } from '@/apps/korvel/offline/editions/editionRecords';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import type { IssuePolicy } from '@/apps/korvel/offline/orders/types';
import type { Together } from '@/apps/korvel/offline/store/businessFile';
import type { Branch } from '@/apps/korvel/services/orders/changeOrder';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';

/** How a branch's quotations are numbered. */
export interface PlenboDocumentSequence extends Branch {
  documentType: 'quotation';
  prefix: string;
  branchCode?: string;
  includeYear: boolean;
  /** The number to begin with: no device is dealt a lower one from now on. */
  startNumber: number;
  padding: number;
  separator: string;
  resetRule: 'yearly' | 'never';
}

/** The settings for what follows from a quotation: its receivable, and when stock leaves. */
export interface PlenboFinanceSettings extends Branch {
  arCreationTrigger: IssuePolicy['owedFrom'];
  fulfillmentDeductionStage: IssuePolicy['stockAt'];
  defaultDueDays: number;
  updatedAt?: string;
}

type Kept = Omit<PlenboDocumentSequence & PlenboFinanceSettings, keyof Branch>;

/** "Aling Nena Agri Supply" numbers its quotations "ANAS-Q-…", until somebody says otherwise. */
export function usualPrefix(businessName = ''): string {
  const words = businessName.toUpperCase().match(/[A-Z0-9]+/g) ?? [];
  const [only = ''] = words;
  const letters = words.length > 1 ? words.map(([first]) => first).join('') : only;
  return [letters.slice(0, 4), 'Q'].filter(Boolean).join('-');
}

const DEFAULTS: Omit<Kept, 'prefix'> = {
  documentType: 'quotation',
  includeYear: true,
  startNumber: 1,
  padding: 4,
  separator: '-',
  resetRule: 'yearly',
  arCreationTrigger: 'quotation_acceptance',
  fulfillmentDeductionStage: 'completed',
  defaultDueDays: 30,
};

/** A branch's one record of them has its id, so that tablets which are apart write the same one. */
export async function paperPolicy({ businessId, branchId }: Branch, together?: Together) {
  const stored = await numberingPolicies.get({ businessId }, branchId, together);
  const prefix = stored?.prefix ?? usualPrefix((await getBusinessProfile(businessId)).businessName);
  const { createdAt: _, id: __, sittingId: ___, ...kept } = { ...DEFAULTS, ...stored, prefix };
  return { ...(kept as Kept), businessId, branchId };
}

async function save(branch: Branch, changed: Partial<Kept>) {
  await requireRight(quotationRights.manage, 'settings.manage', 'store_profile.manage');
  const { businessId, branchId } = branch;
  const stored = await numberingPolicies.get({ businessId }, branchId);
  const now = new Date().toISOString();
  await numberingPolicies.save([
    { createdAt: now, ...stored, ...changed, id: branchId, businessId, branchId, updatedAt: now },
  ]);
  return paperPolicy(branch);
}

export const saveDocumentSequence = ({
  businessId,
  branchId,
  ...sequence
}: PlenboDocumentSequence): Promise<PlenboDocumentSequence> => save({ businessId, branchId }, sequence);

export const saveFinanceSettings = ({
  businessId,
  branchId,
  arCreationTrigger,
  fulfillmentDeductionStage,
  defaultDueDays,
}: PlenboFinanceSettings): Promise<PlenboFinanceSettings> =>
  save({ businessId, branchId }, { arCreationTrigger, fulfillmentDeductionStage, defaultDueDays });
