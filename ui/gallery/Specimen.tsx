import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

export function Chapter({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.chapter}>
      <AppText translate={false} variant="title">
        {title}
      </AppText>
      {children}
    </View>
  );
}

/** One control in one state, named. */
export function Specimen({ name, children }: { name: string; children: ReactNode }) {
  return (
    <View style={atoms.gapSm}>
      <AppText translate={false} style={styles.name}>
        {name}
      </AppText>
      {children}
    </View>
  );
}

export function Row({ children }: { children: ReactNode }) {
  return <View style={styles.row}>{children}</View>;
}

const styles = StyleSheet.create({
  chapter: { gap: spacing.lg, marginTop: spacing.xl },
  name: {
    alignSelf: 'flex-start',
    color: colors.neutralText,
    backgroundColor: '#EDF3F2',
    borderRadius: radii.pill,
    paddingHorizontal: 8,
    fontSize: 10,
    lineHeight: 18,
    fontWeight: fontWeight.medium,
  },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', gap: spacing.md },
});
