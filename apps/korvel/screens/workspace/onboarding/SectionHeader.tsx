import { StyleSheet, View } from 'react-native';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { fontWeight } from '@/ui/tokens';

export interface SectionHeaderProps {
  step: number;
  title: string;
  subtitle: string;
  vertical: Edition;
}

export function SectionHeader({ step, title, subtitle, vertical }: SectionHeaderProps) {
  return (
    <View style={atoms.rowMd}>
      <View style={[styles.circle, { backgroundColor: vertical.soft }]}>
        <AppText translate={false} style={[styles.number, { color: vertical.accent }]}>
          {step}
        </AppText>
      </View>
      <View style={styles.words}>
        <AppText variant="title" role="heading">
          {title}
        </AppText>
        <AppText muted>{subtitle}</AppText>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  circle: { width: 36, height: 36, borderRadius: 18, alignItems: 'center', justifyContent: 'center' },
  number: { fontSize: 16, lineHeight: 20, fontWeight: fontWeight.bold },
  words: { flex: 1, minWidth: 0, gap: 2, paddingTop: 4 },
});
