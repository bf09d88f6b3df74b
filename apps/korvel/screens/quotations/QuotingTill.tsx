import { router, useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { comeToTill } from '@/apps/korvel/components/shell/openTill';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import { VerticalIntegratedTabs } from '@/apps/korvel/screens/inventory/shell/VerticalIntegratedTabs';
import { PosShellScreen } from '@/apps/korvel/screens/pos/PosShellScreen';
import { type PrimaryView, primaryView } from '@/apps/korvel/services/quotations/primaryView';
import { useGuidedWalkthrough } from '@/ui/context/guidedWalkthrough';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { PlenboPosScreen } from './builder/PlenboPosScreen';

/** A counter that sells and quotes. A quotation takes the whole screen: it is written at a farm, on whatever is at hand. */
export function QuotingTill() {
  const role = useKorvelRole();
  const { businessId, branchId } = useBusinessWorkspace();
  const { isResolved } = useRoleRights(role, { businessId, branchId });
  const mayWrite = useCan(quotationRights.write);
  const maySell = useCan('pos.use');
  const { active: isLearning } = useGuidedWalkthrough();
  const { mode, openBuilder, quotationId, customerId, ...tillAsks } = useLocalSearchParams();
  const stored = primaryView.of(businessId, branchId);
  const { value: usual, again } = useLoaded({ of: [businessId, branchId], load: () => stored.load() });
  const isSale = mode === 'sale' || isLearning || Object.keys(tillAsks).length > 0;
  const asked = openBuilder === '1' || mode === 'quotation' ? 'quotation' : isSale ? 'sale' : undefined;
  const [chosen, setChosen] = useState<{ of: string | undefined; view: PrimaryView }>();
  const view = chosen && chosen.of === asked ? chosen.view : (asked ?? usual);
  function open(next: PrimaryView) {
    if (next === 'sale' && comeToTill('/korvel/pos?mode=sale')) return;
    setChosen({ of: next, view: next });
    router.setParams({ mode: next, openBuilder: undefined, quotationId: undefined, customerId: undefined });
  }
  if (!view || !isResolved) return <LoadingSpinner />;
  if (!mayWrite) return <PosShellScreen />;
  if (view === 'quotation' || !maySell) {
    return (
      <KorvelShell fillHeight hideFillBack preferCompactSidebar>
        <PlenboPosScreen onSell={maySell ? () => open('sale') : undefined} />
      </KorvelShell>
    );
  }
  return (
    <VerticalIntegratedTabs
      preferCompactSidebar
      title="Retail POS"
      subtitle="Sales and quotations"
      active="sale"
      onChange={(key) => open(key === 'sale' ? 'sale' : 'quotation')}
      primaryKey={usual}
      onMakePrimary={() => void stored.save(usual === 'sale' ? 'quotation' : 'sale').then(again)}
      tabs={[
        { key: 'sale', label: 'Retail Sale', content: <PosShellScreen /> },
        { key: 'quotation', label: 'New Quotation', content: null },
      ]}
    />
  );
}
