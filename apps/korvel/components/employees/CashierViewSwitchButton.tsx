import { StyleSheet, View } from 'react-native';
import { sidebarFocus, sidebarStyles } from '@/apps/korvel/components/shell/menu/sidebarStyles';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight } from '@/ui/tokens';
import { useCashierViewSwitch } from './useCashierViewSwitch';
import { ViewSwitchIcon } from './viewSwitchIcon';

/** The owner switches the device to Cashier View and back here. */
export function CashierViewSwitchButton({
  compact = false,
  onSwitched,
}: {
  compact?: boolean;
  onSwitched: () => void;
}) {
  const { isOwnerDevice, active, begin, prompt } = useCashierViewSwitch(onSwitched);
  if (!isOwnerDevice) return null;
  return (
    <>
      <Tappable
        isWordless={compact}
        aria-label={active ? 'Return to Owner View' : 'Switch to Cashier View'}
        onPress={begin}
        hoveredStyle={sidebarStyles.hovered}
        style={[sidebarStyles.row, compact && sidebarStyles.inRail, sidebarFocus]}
      >
        <ViewSwitchIcon color="#A7E6D8" size={18} />
        {compact ? null : (
          <View style={atoms.fill}>
            <AppText style={styles.label}>
              {active ? 'Return to Owner View' : 'Switch to Cashier View'}
            </AppText>
            <AppText numberOfLines={1} style={styles.hint}>
              {active ? 'Restore owner-only screens' : 'Hide owner-only screens'}
            </AppText>
          </View>
        )}
      </Tappable>
      {prompt}
    </>
  );
}

const styles = StyleSheet.create({
  label: { color: colors.textOnBrand, fontSize: 13, lineHeight: 17, fontWeight: fontWeight.semibold },
  hint: { color: colors.sidebarLabelSoft, fontSize: 11, lineHeight: 14 },
});
