import { StyleSheet } from 'react-native';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { pageName } from '@/apps/korvel/services/navigation/pageNames';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/navigation/routeRights';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Tappable } from '@/ui/Tappable';
import { colors, spacing } from '@/ui/tokens';

/** The same people stand in another list, too, which says something else of them: this line leads there. */
export function OtherListNote({ text, route }: { text: string; route: string }) {
  const session = useVerifiedKorvelSession();
  const { permissions } = useRoleRights(session?.role, session);
  const { vertical } = useBusinessWorkspace();
  if (!isRouteAllowedForPermissions(route, permissions, vertical)) return null;
  return (
    <Tappable onPress={() => void pushRoute(route)} hoveredStyle={atoms.softer} style={styles.note}>
      <AppText muted variant="caption" style={styles.text}>
        {text}
      </AppText>
      <AppText style={styles.link}>{pageName(route, vertical)}</AppText>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  note: {
    minHeight: 44,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: spacing.md,
    paddingVertical: spacing.xs,
  },
  text: { flexShrink: 1 },
  link: { color: colors.brand, textDecorationLine: 'underline' },
});
