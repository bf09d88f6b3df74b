import { StyleSheet } from 'react-native';
import { colors, fontWeight, radii, spacing } from './tokens';

/** Styles that stand in many screens, once. Whatever says more than these belongs to its own component. */
export const atoms = StyleSheet.create({
  /** Takes what is left of a row. Long words wrap, and push nothing out. */
  fill: { flex: 1, minWidth: 0 },
  grow: { flex: 1 },
  /** A title above its details, in what is left of a row. */
  words: { flex: 1, gap: 2, minWidth: 0 },
  gapXs: { gap: spacing.xs },
  gapSm: { gap: spacing.sm },
  gapMd: { gap: spacing.md },
  gapLg: { gap: spacing.lg },
  row: { flexDirection: 'row', gap: spacing.sm },
  rowMd: { flexDirection: 'row', gap: spacing.md },
  /** One height, things side by side. */
  line: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
  lineMd: { alignItems: 'center', flexDirection: 'row', gap: spacing.md },
  lineWrap: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  wrap: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  wrapMd: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.md },
  /** A small sign that a finger hits. */
  touch: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  /** Parts of a page beside each other, each of which scrolls by itself. */
  sides: { flex: 1, flexDirection: 'row', minHeight: 0 },
  centered: { textAlign: 'center' },
  semibold: { fontWeight: fontWeight.semibold },
  bold: { fontWeight: fontWeight.bold },
  danger: { color: colors.danger },
  muted: { color: colors.textMuted },
  /** For what no longer counts, and can still be read. */
  struck: { textDecorationLine: 'line-through' },
  onBrand: { color: colors.textOnBrand },
  soft: { backgroundColor: colors.accentSoft },
  softer: { backgroundColor: colors.accentSofter },
  /** Above what scrolls, to its edges. */
  headLine: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.lg,
    paddingVertical: spacing.md,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  /** Beside a list: the details of what is chosen in it. How wide it is, the page says. */
  besideList: {
    margin: spacing.md,
    marginLeft: 0,
    overflow: 'hidden',
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  /** One of several goods in a form, with fields of its own. */
  lineCard: {
    gap: spacing.sm,
    padding: spacing.md,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radii.md,
    backgroundColor: colors.surface,
  },
  /** At the edge of the row whose details stand beside the list. */
  openEdge: {
    position: 'absolute',
    zIndex: 1,
    left: 0,
    top: 0,
    bottom: 0,
    width: 4,
    backgroundColor: colors.brand,
  },
  chosen: { backgroundColor: colors.accentSoft, borderColor: colors.brand },
});
