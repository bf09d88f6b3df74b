import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useCashierViewMode } from '@/apps/korvel/components/employees/useCashierViewMode';
import { OwnerPinForm } from '@/apps/korvel/components/settings/OwnerPinForm';
import {
  CASHIER_VIEW_ACTION_KEYS,
  CASHIER_VIEW_ACTION_LABELS,
  CASHIER_VIEW_SCREEN_KEYS,
  CASHIER_VIEW_SCREEN_LABELS,
  CASHIER_VIEW_SENSITIVE_SCREENS,
  type CashierViewScreenKey,
} from '@/apps/korvel/services/session/rights/cashierViewPolicy';
import { confirm } from '@/platform/device/dialogs';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { spacing } from '@/ui/tokens';

/** Sets what counter staff see on a device that stays signed in as the owner. */
export function CashierViewPolicyEditor() {
  const [isSetting, setSetting] = useState(false);
  const { policy, updatePolicy, resetPolicy } = useCashierViewMode();

  async function changeScreen(key: CashierViewScreenKey, isOpen: boolean) {
    const isSensitive = isOpen && CASHIER_VIEW_SENSITIVE_SCREENS.includes(key);
    const isMeant =
      !isSensitive ||
      (await confirm({
        title: 'Show this to cashiers?',
        message: 'It holds what usually only the owner sees.',
        confirmLabel: 'Show it',
        cancelLabel: 'Cancel',
      }));
    if (isMeant) await updatePolicy({ [key]: isOpen });
  }

  return (
    <KitSectionCard title="Cashier View on this device">
      <View style={atoms.gapMd}>
        <AppText muted>
          Switch to Cashier View in the menu before you leave your device at the counter. Only what is ticked
          here is then open.
        </AppText>
        <View style={styles.groups}>
          <View style={styles.group}>
            {CASHIER_VIEW_SCREEN_KEYS.map((key) => (
              <CheckRow
                key={key}
                label={CASHIER_VIEW_SCREEN_LABELS[key]}
                checked={policy[key]}
                onChange={(isOpen) => void changeScreen(key, isOpen)}
              />
            ))}
          </View>
          <View style={styles.group}>
            {CASHIER_VIEW_ACTION_KEYS.map((key) => (
              <CheckRow
                key={key}
                label={CASHIER_VIEW_ACTION_LABELS[key]}
                checked={policy[key]}
                onChange={(isAllowed) => void updatePolicy({ [key]: isAllowed })}
              />
            ))}
          </View>
        </View>
        <View style={atoms.wrap}>
          <KitButton label="Change the Owner PIN" tone="secondary" onPress={() => setSetting(true)} />
          <KitButton label="As it was at first" tone="quiet" onPress={() => void resetPolicy()} />
        </View>
      </View>
      {isSetting ? (
        <OwnerPinForm onClose={() => setSetting(false)} onSaved={() => setSetting(false)} />
      ) : null}
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  groups: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.lg },
  group: { flexGrow: 1, flexBasis: 280, gap: spacing.xs },
});
