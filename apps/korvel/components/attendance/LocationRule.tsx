import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type AttendancePolicy,
  attendancePolicyService,
  RADII,
} from '@/apps/korvel/services/attendance/attendancePolicyService';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/dialogs';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { CheckRow } from '@/ui/forms/CheckRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { spacing } from '@/ui/tokens';

const OPTIONS = RADII.map((radius) => ({ key: String(radius), label: `${radius} m` }));

/** Where this device has to be when an ID is scanned. */
export function LocationRule({ branch }: { branch: BranchScope }) {
  const policy = useLoaded({ of: branch, load: () => attendancePolicyService.get(branch) });
  if (!policy.value) return null;
  async function save(changes: Partial<AttendancePolicy>) {
    await attendancePolicyService
      .save(branch, changes)
      .catch((error) => notify('This was not saved.', classifyUserFacingError(error).message));
    policy.again();
  }
  const { locationRequired, radiusMeters } = policy.value;
  return (
    <KitSectionCard title="IDs scanned on this device">
      <View style={styles.part}>
        <CheckRow
          label="Only near the business"
          checked={locationRequired}
          onChange={(checked) => void save({ locationRequired: checked })}
        />
        {locationRequired ? (
          <AdaptiveOptionSelector
            label="How near"
            options={OPTIONS}
            selectedKey={String(radiusMeters)}
            onSelect={(key) => void save({ radiusMeters: RADII.find((radius) => String(radius) === key) })}
          />
        ) : null}
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({ part: { gap: spacing.sm } });
