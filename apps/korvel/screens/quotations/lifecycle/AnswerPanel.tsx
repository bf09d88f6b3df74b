import { View } from 'react-native';
import type { QuotationLifecycle } from '@/apps/korvel/services/quotations/plenboLifecycleRepository';
import { dayText, philippineBusinessDate, philippineMinute } from '@/platform/values/businessDate';
import { atoms } from '@/ui/atoms';
import { SignatureInk } from '@/ui/forms/SignatureField';
import { inkOf } from '@/ui/forms/signatureInk';
import { FactList } from '@/ui/lists/FactList';
import { Panel } from './Panel';

/** "Dec 24, 2026, 16:05" */
const timeOf = (at: string) => `${dayText(philippineBusinessDate(at))}, ${philippineMinute(at).slice(11)}`;

/** What the customer has said, and when. */
export function AnswerPanel({ lifecycle }: { lifecycle: QuotationLifecycle }) {
  const { acceptance, cancellation } = lifecycle;
  const { signature = '' } = acceptance ?? {};
  return (
    <>
      {acceptance ? (
        <Panel title="Accepted">
          <View style={atoms.gapSm}>
            <FactList
              facts={[
                ['Accepted by', acceptance.name],
                ['Date', timeOf(acceptance.at)],
                ['Notes', acceptance.notes],
              ]}
            />
            {inkOf(signature) ? <SignatureInk value={signature} /> : null}
          </View>
        </Panel>
      ) : null}
      {cancellation ? (
        <Panel title="Cancelled">
          <FactList
            facts={[
              ['Reason', cancellation.notes],
              ['Date', timeOf(cancellation.at)],
            ]}
          />
        </Panel>
      ) : null}
    </>
  );
}
