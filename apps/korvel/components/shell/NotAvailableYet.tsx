import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { KorvelShell } from './KorvelShell';
import { NotAvailableCard } from './NotAvailableCard';
import { dismissToRoute } from './openRoute';

interface NotAvailableYetProps {
  title: string;
  /** What does the same work until then, and where. */
  meanwhile?: { text: string; label: string; route: string };
}

/** Stands in the menu's and the tiles' places for a screen that is still to come. */
export function NotAvailableYet({ title, meanwhile }: NotAvailableYetProps) {
  const { label, route } = meanwhile ?? { label: 'Back to Today', route: '/korvel/dashboard' };
  return (
    <KorvelShell role={useKorvelRole()} title={title}>
      <NotAvailableCard
        title={title}
        text={meanwhile?.text}
        action={{ label, onPress: () => void dismissToRoute(route) }}
      />
    </KorvelShell>
  );
}
