import { StyleSheet, View } from 'react-native';
import { Tappable } from '@/ui/Tappable';
import { colors } from '@/ui/tokens';

export interface KitSwitchProps {
  /** What the switch turns on and off. */
  name: string;
  value: boolean;
  disabled?: boolean;
  onChange: (value: boolean) => void;
}

/** The picture of a switch, for a row that takes the press itself. */
export const SwitchTrack = ({ isOn }: { isOn: boolean }) => (
  <View style={[styles.track, isOn && styles.on]}>
    <View style={styles.knob} />
  </View>
);

/** Turns something on or off at once. A finger finds it without aiming. */
export const KitSwitch = ({ name, value, disabled, onChange }: KitSwitchProps) => (
  <Tappable
    role="switch"
    aria-label={name}
    aria-checked={value}
    disabled={disabled}
    onPress={() => onChange(!value)}
    style={[styles.room, disabled && styles.disabled]}
  >
    <SwitchTrack isOn={value} />
  </Tappable>
);

const styles = StyleSheet.create({
  room: { width: 52, height: 44, alignItems: 'center', justifyContent: 'center' },
  disabled: { opacity: 0.45 },
  track: {
    width: 46,
    height: 28,
    padding: 3,
    borderRadius: 14,
    alignItems: 'flex-start',
    backgroundColor: '#8AA39B',
  },
  on: { alignItems: 'flex-end', backgroundColor: colors.brand },
  knob: { width: 22, height: 22, borderRadius: 11, backgroundColor: colors.surface },
});
