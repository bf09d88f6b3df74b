import { useWindowDimensions } from 'react-native';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { menuIcons } from '@/ui/icons/menuIcons';
import { breakpoints, colors } from '@/ui/tokens';

/**
 * The way to a page's lessons. On a phone it stands in the page's own menu, which so stays one tap away; elsewhere the header has
 * room for it.
 */
export function useLearnChoice(moduleId: string) {
  const isPhone = useWindowDimensions().width < breakpoints.mobile;
  const choice = {
    key: 'learn' as const,
    label: 'Learn',
    icon: <menuIcons.GraduationCap size={20} color={colors.brand} />,
    onPress: () => void pushRoute(`/korvel/learning-center?module=${moduleId}`),
  };
  return { inHeader: isPhone ? undefined : moduleId, inMenu: isPhone ? [choice] : [] };
}
