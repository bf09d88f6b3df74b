import { View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { voidAuditService } from '@/apps/korvel/services/settings/voidAuditService';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { nearTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';

const SHOWN = 8;

/** Who has undone sales on this device, and who has tried PINs for it. */
export function VoidsCard() {
  const { businessId, branchId } = useBusinessWorkspace();
  const place = { businessId, branchId };
  const { value } = useLoaded({
    of: place,
    domains: ['timeline'],
    load: async () => {
      const [voids, events] = await Promise.all([
        voidAuditService.listVoids(place),
        voidAuditService.listSecurityEvents(place),
      ]);
      return { voids: voids.slice(0, SHOWN), events: events.slice(0, SHOWN) };
    },
  });
  if (!value) return null;
  const { voids, events } = value;
  return (
    <KitSectionCard title="Voids and wrong PINs on this device">
      {voids.length + events.length === 0 ? (
        <AppText muted>Nobody has voided a sale, or tried a wrong PIN for it three times.</AppText>
      ) : null}
      <View>
        {events.map(({ id, transactionNumber, failedAttempts, firstAttemptAt, resolved }) => (
          <KitListRow
            key={id}
            title={fillText('{count} wrong PINs', { count: failedAttempts })}
            subtitle={`${transactionNumber} · ${nearTimeText(firstAttemptAt)}`}
            chip={
              <KitStatusChip
                tone={resolved ? 'neutral' : 'danger'}
                label={resolved ? 'Voided since' : 'Not voided'}
              />
            }
          />
        ))}
        {voids.map(({ id, receiptNo, reason, timestamp, amount, authorizedBy }) => (
          <KitListRow
            key={id}
            translate={false}
            title={receiptNo}
            subtitle={[nearTimeText(timestamp), reason].filter(Boolean).join(' · ')}
            meta={authorizedBy}
            right={formatPeso(amount)}
          />
        ))}
      </View>
    </KitSectionCard>
  );
}
