import { useEffect } from 'react';
import { KorvelLoadingScreen } from '@/apps/korvel/components/shell/KorvelLoadingScreen';
import { replaceRoute } from '@/apps/korvel/components/shell/replaceRoute';

// Stand-in: the dashboard's gate sends whoever has no session to the login.
export function LaunchRouter(_props: { installedVertical?: string }) {
  useEffect(() => {
    void replaceRoute('/korvel/dashboard');
  }, []);
  return <KorvelLoadingScreen />;
}
