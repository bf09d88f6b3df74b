import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

export interface HomeCardProps {
  title: string;
  /** Beside the title. */
  detail?: ReactNode;
  /** The whole card opens it. */
  route?: string;
  children: ReactNode;
}

/** A white card of Home with a title, and what it opens. */
export function HomeCard({ title, detail, route, children }: HomeCardProps) {
  const content = (
    <>
      <View style={atoms.line}>
        <AppText role="heading" style={[atoms.fill, styles.title]}>
          {title}
        </AppText>
        {detail}
      </View>
      {children}
    </>
  );
  return route ? (
    <Tappable onPress={() => pushRoute(route)} hoveredStyle={atoms.softer} style={styles.card}>
      {content}
    </Tappable>
  ) : (
    <View style={styles.card}>{content}</View>
  );
}

const styles = StyleSheet.create({
  card: { gap: spacing.sm, padding: spacing.lg, borderRadius: radii.lg, ...cardSurface },
  title: { color: colors.text, fontSize: 15, lineHeight: 20, fontWeight: fontWeight.bold },
});
