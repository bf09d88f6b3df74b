/*
 * Lays out one feature with icon, title and text, either as a column among others or as a
 * full-width row. Both forms share the icon box and the basic text styles, and take the same
 * content. The column adds centring, a narrow variant, a coloured bar and a line towards its
 * neighbour.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, fontWeight } from '@/ui/tokens';

export interface FeatureItemRowProps {
  icon: ReactNode;
  title: string;
  body: string;
  /**
   * Has to be #RRGGBB, since two digits of opacity are appended for the icon box: '#00A67E'
   * becomes '#00A67E17', about 9% opaque.
   */
  accent: string;
}

export interface FeatureItemProps extends FeatureItemRowProps {
  /**
   * Leaves out the dividing line, which would otherwise stand at the right edge with nothing
   * beyond it.
   */
  last: boolean;
  narrow: boolean;
}

/** One promise of the landing page, as a column beside others. */
export function FeatureItem({ icon, title, body, accent, last, narrow }: FeatureItemProps) {
  // The filler takes up the spare height, so the bars line up at the bottom when columns with
  // texts of different length are stretched to one height. The title shrinks to 80% at most to
  // stay on one line.
  return (
    <View style={[styles.column, narrow && styles.columnNarrow]}>
      <View style={[styles.iconBox, { backgroundColor: `${accent}17` }]}>{icon}</View>
      <AppText
        numberOfLines={1}
        adjustsFontSizeToFit
        minimumFontScale={0.8}
        style={[styles.title, styles.centred, narrow && styles.titleNarrow]}
      >
        {title}
      </AppText>
      <AppText muted style={[styles.body, styles.columnBody, narrow && styles.bodyNarrow]}>
        {body}
      </AppText>
      <View style={styles.filler} />
      <View style={[styles.bar, { backgroundColor: accent }]} />
      {last ? null : <View style={styles.divider} />}
    </View>
  );
}

/** The same as a row above others. */
export function FeatureItemRow({ icon, title, body, accent }: FeatureItemRowProps) {
  return (
    <View style={styles.row}>
      <View style={[styles.iconBox, { backgroundColor: `${accent}17` }]}>{icon}</View>
      <View style={atoms.grow}>
        <AppText style={styles.title}>{title}</AppText>
        <AppText muted style={styles.body}>
          {body}
        </AppText>
      </View>
    </View>
  );
}

/**
 * The narrow styles only override sizes, so they have to come last in each style list.
 */
const styles = StyleSheet.create({
  column: { flex: 1, alignItems: 'center', paddingHorizontal: 14 },
  columnNarrow: { paddingHorizontal: 6 },
  iconBox: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center', borderRadius: 16 },
  title: { fontSize: 15, lineHeight: 19, fontWeight: fontWeight.bold },
  titleNarrow: { fontSize: 13, lineHeight: 16 },
  centred: { maxWidth: '100%', marginTop: 10, textAlign: 'center' },
  body: { fontSize: 13, lineHeight: 18 },
  columnBody: { marginTop: 5, textAlign: 'center' },
  bodyNarrow: { fontSize: 11.5, lineHeight: 15 },
  filler: { flexGrow: 1, minHeight: 12 },
  bar: { width: 22, height: 3, borderRadius: 2, opacity: 0.55 },
  divider: {
    position: 'absolute',
    top: 6,
    right: 0,
    bottom: 6,
    width: 1,
    backgroundColor: colors.border,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 14, paddingVertical: 12 },
});
