import { mutationAuditService } from '@/apps/korvel/services/audit/mutationAuditService';
import { registerFeatureSnapshotBuilder } from '@/apps/korvel/services/cloud/syncRegistry';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { featureTime, MAX_FEATURE_ROWS, sourceTime, sourceTimeOf } from './featureFormats';

/** The features whose records this app already keeps. The others come with the services of their records. */
export function registerOwnFeatures(): void {
  registerFeatureSnapshotBuilder('timeline', async ({ businessId, branchId }) => {
    const { rows } = await mutationAuditService.pageLocal({ businessId, branchId, limit: MAX_FEATURE_ROWS });
    if (rows.length === 0) return null;
    return {
      title: 'Activity timeline',
      summary: 'The latest changes in the branch.',
      kpis: [{ label: 'Failed', value: String(rows.filter((event) => event.outcome !== 'success').length) }],
      rows: rows.map((event) => ({
        id: event.id,
        title: event.summary,
        subtitle: event.module,
        value: event.actor?.name || event.actor?.role || '',
        meta: featureTime(event.createdAt),
        status: event.outcome,
      })),
      sourceUpdatedAt: sourceTimeOf(rows),
    };
  });

  registerFeatureSnapshotBuilder('settings', async ({ businessId }) => {
    const profile = await getBusinessProfile(businessId);
    const percent = (isOn: boolean | undefined, rate: number | undefined) => (isOn ? `${rate ?? 0}%` : 'Off');
    return {
      title: 'Settings',
      summary: profile.businessName,
      kpis: [
        { label: 'Tax', value: percent(profile.taxEnabled, profile.taxRate) },
        { label: 'Service charge', value: percent(profile.serviceChargeEnabled, profile.serviceChargeRate) },
      ],
      rows: [],
      sourceUpdatedAt: sourceTime([profile.serviceChargeUpdatedAt]),
    };
  });
}
