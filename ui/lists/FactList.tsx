import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';

export interface FactListProps {
  /** The facts in their order. One without a value is left out. */
  facts: ReadonlyArray<readonly [label: string, value: string | undefined | false]>;
}

/** Lists what is known of somebody or something, each fact behind its name. */
export const FactList = ({ facts }: FactListProps) =>
  facts.map(([label, value]) =>
    value ? (
      <View key={label} style={atoms.rowMd}>
        <AppText muted style={styles.label}>
          {label}
        </AppText>
        <AppText translate="dates" selectable style={atoms.fill}>
          {value}
        </AppText>
      </View>
    ) : null,
  );

const styles = StyleSheet.create({ label: { width: 120 } });
