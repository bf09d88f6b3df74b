import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { KorvelShell } from './KorvelShell';
import { NotAvailableCard } from './NotAvailableCard';
import { dismissToRoute } from './openRoute';

/** Stands in the menu's and the tiles' places for a screen that is still to come. */
export function NotAvailableYet({ title }: { title: string }) {
  return (
    <KorvelShell role={useKorvelRole()} title={title}>
      <NotAvailableCard
        title={title}
        action={{ label: 'Back to Today', onPress: () => void dismissToRoute('/korvel/dashboard') }}
      />
    </KorvelShell>
  );
}
