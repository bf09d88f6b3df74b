import { type ReactNode, useEffect } from 'react';
import { routeScene } from '@/platform/page/routeScene';

/** Every screen draws its own shell, whatever the page that embeds the app has claimed. */
export function KorvelPersistentShellHost({ children }: { children: ReactNode }) {
  useEffect(() => {
    routeScene?.clearPersistentShell();
    return () => routeScene?.clearPersistentShell();
  }, []);
  return children;
}
