import type { ImageRequireSource } from 'react-native';
import { cleanKorvelRoute } from './cleanKorvelRoute';
import { getKorvelMenuLabelForRoute } from './navigation';

export interface RouteVisual {
  label: string;
  accent: string;
  image?: ImageRequireSource;
}

const visuals: Readonly<Partial<Record<string, RouteVisual>>> = {
  '/korvel/dashboard': { label: 'Dashboard', accent: '#14B8A6' },
  '/korvel/pos': { label: 'POS', accent: '#30B69F' },
};

export function getKorvelRouteVisual(path?: string | null): RouteVisual {
  const route = cleanKorvelRoute(path);
  return visuals[route] ?? { label: getKorvelMenuLabelForRoute(route) ?? 'Korvel', accent: '#2F7D79' };
}
