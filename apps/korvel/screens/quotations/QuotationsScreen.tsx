import { useLocalSearchParams } from 'expo-router';
import { useState } from 'react';
import { View } from 'react-native';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import { atoms } from '@/ui/atoms';
import { KitTabs } from '@/ui/kit/KitTabs';
import { pageColumn } from '@/ui/pageColumn';
import { JobOrdersList } from './register/JobOrdersList';
import { QuotesLedgerScreen } from './register/QuotesLedgerScreen';

const QUOTATIONS = 'Quotations';
const JOBS = 'Job orders';

interface Link {
  tab?: string;
  quotationId?: string;
}

/** Lists what was offered, and what has become work. */
export function QuotationsScreen() {
  const { tab, quotationId } = useLocalSearchParams<{ tab?: string; quotationId?: string }>();
  return <Quotations key={`${tab}:${quotationId}`} tab={tab} quotationId={quotationId} />;
}

function Quotations({ tab: asked, quotationId }: Link) {
  const mayWrite = useCan(quotationRights.write);
  const mayWork = useCan(quotationRights.work);
  // A mechanic comes for what there is to repair.
  const isAboutWork = asked === 'job-orders' || (!asked && !quotationId && mayWork && !mayWrite);
  const [chosen, setChosen] = useState<string>();
  const tab = chosen ?? (isAboutWork ? JOBS : QUOTATIONS);
  return (
    <KorvelShell fillHeight showHeader>
      <View style={atoms.fill}>
        <View style={pageColumn}>
          <KitTabs tabs={[QUOTATIONS, JOBS]} active={tab} onChange={setChosen} connectToNext={false} />
        </View>
        {tab === JOBS ? <JobOrdersList /> : <QuotesLedgerScreen quotationId={quotationId} />}
      </View>
    </KorvelShell>
  );
}
