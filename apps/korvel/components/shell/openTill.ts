import { useNavigation, useRoute } from 'expo-router';
import { StackActions } from 'expo-router/react-navigation';
import { useEffect } from 'react';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';

type Asked = Readonly<Record<string, string>>;

let comeBack: ((asked: Asked) => void) | undefined;

/** Whoever calls this is the till of this device, for as long as it is open. */
export function useOpenTill(): void {
  const navigation = useNavigation();
  const { key, name } = useRoute();
  useEffect(() => {
    const own = (asked: Asked) =>
      navigation.dispatch({
        // Whoever was elsewhere finds the till as they left it.
        ...StackActions.popTo(name, asked, { merge: !navigation.isFocused() }),
        source: key,
        target: navigation.getState()?.key,
      });
    comeBack = own;
    return () => {
      if (comeBack === own) comeBack = undefined;
    };
  }, [navigation, key, name]);
}

/** The lists of orders have the till's address, and so do quotations. */
export const showsOrders = ({ parkedTab, workspace, statement }: Partial<Asked>): boolean =>
  Boolean(parkedTab) || workspace === 'tables' || statement === '1';
const isQuoting = ({ mode, openBuilder }: Partial<Asked>) => mode === 'quotation' || openBuilder === '1';

/**
 * A device has one till: a second one on top of it would have a cart of its own, and the first one's customer would seem to be gone.
 * Where the route leads to the till and that is open, this comes back to it, with what the route brings along, and answers true.
 */
export function comeToTill(route: string): boolean {
  const asked: Asked = Object.fromEntries(new URLSearchParams(route.split('?')[1]));
  if (!comeBack || cleanKorvelRoute(route) !== '/korvel/pos' || showsOrders(asked) || isQuoting(asked)) {
    return false;
  }
  comeBack(asked);
  return true;
}
