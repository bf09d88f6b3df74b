import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';

/**
 * Whether somebody counts their drawer without knowing what should be there. Nothing may tell them, wherever it
 * stands: they would count towards it.
 */
export const countsBlind = async (businessId: string, maySettle: boolean): Promise<boolean> =>
  !maySettle && (await getBusinessProfile(businessId)).blindRemittanceEnabled === true;
