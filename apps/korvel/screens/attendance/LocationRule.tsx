import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { attendancePolicyService } from '@/apps/korvel/services/attendance/attendancePolicyService';
import { type AttendancePolicy, RADII } from '@/apps/korvel/services/attendance/attendanceStores';
import { notify } from '@/platform/device/dialogs';
import { AppText } from '@/ui/AppText';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { CheckRow } from '@/ui/forms/CheckRow';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const OPTIONS = RADII.map((radius) => ({ key: String(radius), label: `${radius} m` }));

/** Sets where this device has to be when an ID is scanned. */
export function LocationRule({ branch }: { branch: BranchScope }) {
  const maySetPlace = useCan('store_profile.manage');
  const { action, act } = useAction<'place'>();
  const policy = useLoaded({
    of: branch,
    load: async () => ({
      ...(await attendancePolicyService.get(branch)),
      hasPlace: await attendancePolicyService.hasPlace(branch),
    }),
  });
  if (!policy.value) return null;
  async function save(changes: Partial<AttendancePolicy>) {
    await attendancePolicyService.save(branch, changes).catch(sayFailure('This was not saved.'));
    policy.again();
  }
  const setPlace = () =>
    act('place', async () => {
      await attendancePolicyService
        .setPlace(branch)
        .then(
          () => void notify('The place of this branch was saved.', 'All its devices take IDs near it.'),
          sayFailure('This was not saved.'),
        );
      policy.again();
    });
  const { locationRequired, radiusMeters, hasPlace } = policy.value;
  return (
    <KitSectionCard title="IDs scanned on this device">
      <View style={styles.part}>
        <CheckRow
          label="Only near the business"
          checked={locationRequired}
          onChange={(checked) => void save({ locationRequired: checked })}
        />
        {locationRequired && hasPlace ? (
          <AdaptiveOptionSelector
            label="How near"
            options={OPTIONS}
            selectedKey={String(radiusMeters)}
            onSelect={(key) => void save({ radiusMeters: RADII.find((radius) => String(radius) === key) })}
          />
        ) : null}
        {locationRequired && (maySetPlace || !hasPlace) ? (
          <AppText muted>
            {hasPlace
              ? 'Are IDs refused at the business itself? Say again where it is:'
              : 'Until it is known where the business is, IDs are taken anywhere, and you look through their days.'}
          </AppText>
        ) : null}
        {locationRequired && maySetPlace ? (
          <KitButton
            label="This device is at the business now"
            tone="secondary"
            busy={action !== null}
            onPress={setPlace}
          />
        ) : null}
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({ part: { gap: spacing.sm } });
