import { type ReactNode, useEffect } from 'react';
import { KorvelLoadingScreen } from '@/apps/korvel/components/shell/loading/KorvelLoadingScreen';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { markKorvelTileTransitionReady } from '@/apps/korvel/components/shell/root/tileTransition';
import { SendOn } from '@/apps/korvel/components/shell/SendOn';
import { type AccessDecision, toLoginForm } from '@/apps/korvel/services/navigation/accessDecision';
import { isProtectedRoute } from '@/apps/korvel/services/navigation/routeAccessRules';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { markPerf } from '@/platform/app/perf';
import { fillText } from '@/platform/values/filledText';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { BlockedScreen } from './BlockedScreen';
import { useKorvelAccess } from './KorvelAccessProvider';

const LOGIN = '/korvel/login';
const LOGIN_FORM = toLoginForm.actionRoute ?? LOGIN;

/** Draws a screen only when the decision for its very route allows it, and what to do instead when not. */
export function KorvelAccessGate({ children, pathname }: { children: ReactNode; pathname: string }) {
  const route = cleanKorvelRoute(pathname);
  const access = useKorvelAccess();
  const say = useVisibleText();
  const state: AccessDecision = access?.state ?? { status: 'loading', route };
  const isGuarded = isProtectedRoute(route);
  // The first screen of the day is drawn while its check still runs; a refusal takes its place.
  const isDashboardAtOnce =
    route === '/korvel/dashboard' &&
    Boolean(access?.session) &&
    (state.status === 'allowed' || state.status === 'loading');
  const isDecided =
    state.route === route && state.status !== 'loading' && !(isGuarded && state.status === 'idle');
  const readyWith = isDashboardAtOnce || isDecided ? state.status : undefined;

  useEffect(() => {
    if (!readyWith) return;
    markPerf('screen:first-render-ready', { route });
    markKorvelTileTransitionReady(route);
    const afterDrawing = setTimeout(() => markKorvelTileTransitionReady(route), 0);
    return () => clearTimeout(afterDrawing);
  }, [readyWith, route]);

  if (!readyWith) return <KorvelLoadingScreen />;
  if (!isGuarded || isDashboardAtOnce || state.status === 'allowed') return children;
  if (state.status !== 'blocked' || !access) return <SendOn to={LOGIN} />;

  const { title, message, actionLabel, actionPage, actionRoute = LOGIN, recovery } = state;
  const { refreshAccess } = access;
  return (
    <BlockedScreen
      title={title}
      message={message}
      actionLabel={actionPage ? fillText('Open {page}', { page: say(actionPage) }) : actionLabel}
      onPress={recovery === 'retry' ? refreshAccess : () => void replaceRoute(actionRoute)}
      onLogIn={recovery === 'own_account' ? () => void replaceRoute(LOGIN_FORM) : undefined}
    />
  );
}
