import { useEffect } from 'react';
import { compactErrorMessage } from '@/apps/korvel/services/support/compactErrorMessage';
import { replaceGlobalErrorHandler } from '@/platform/app/crashHandler';
import { webPage } from '@/platform/page/webPage';

const startupMs = 8000;
const runtime = webPage ? 'web' : 'native';

const stackOf = (thrown: unknown) =>
  (thrown instanceof Error && thrown.stack?.replace(/[\r\n]+/g, ' | ').slice(0, 1200)) || 'no_stack';

/** Writes errors down that come from outside the screens, and lets none of them end the app. */
function containErrors(): () => void {
  const startedAt = Date.now();
  const warned = new Set<string>();
  return replaceGlobalErrorHandler((thrown) => {
    const message = compactErrorMessage(thrown);
    console.error('[Korvel contained runtime error]', runtime, message, stackOf(thrown));
    if (Date.now() - startedAt < startupMs) {
      console.warn('[Korvel startup background error contained]', runtime, message);
    } else if (!warned.has(message)) {
      warned.add(message);
      console.warn('[Korvel background error contained]', runtime, message);
    }
  });
}

export function KorvelRuntimeGuard() {
  useEffect(containErrors, []);
  return null;
}
