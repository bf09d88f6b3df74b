import { getKorvelMenuIconNameForRoute } from '@/apps/korvel/services/navigation/navigation';
import { type MenuIcon, menuIcons } from '@/ui/icons/menuIcons';

export function getKorvelMenuIconForRoute(route: string): MenuIcon | undefined {
  const name = getKorvelMenuIconNameForRoute(route);
  return name && menuIcons[name];
}
