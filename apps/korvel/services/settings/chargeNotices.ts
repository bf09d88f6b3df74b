import { type NoticeSource, stableId, tellsSince } from '@/apps/korvel/offline/notifications/notice';
import { getServiceChargeName } from '@/apps/korvel/offline/workspace/taxRules';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { joined } from '@/platform/values/filledText';

export const chargeNotices: NoticeSource = {
  for: ['settings.manage', 'store_profile.manage'],
  domains: [],
  async list({ businessId }) {
    const profile = await getBusinessProfile(businessId);
    const { serviceChargeUpdatedAt: at, serviceChargeEnabled, serviceChargeRate = 10 } = profile;
    const isOfOthers = !serviceChargeEnabled && (profile.serviceChargeTrades ?? []).length > 0;
    if (!at || at < tellsSince() || isOfOthers) return [];
    const rule = joined(
      getServiceChargeName(profile),
      serviceChargeEnabled ? `${serviceChargeRate}%` : 'Off',
    );
    return [
      {
        id: stableId('settings-service-charge', at),
        category: 'security',
        priority: 'info',
        title: 'POS service charge setting changed',
        message: rule,
        relatedRoute: '/korvel/settings',
        createdAt: at,
        details: {
          user: 'Owner',
          module: 'Settings',
          newValue: joined(rule, profile.serviceChargeChangeNote),
        },
      },
    ];
  },
};
