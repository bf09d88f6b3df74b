import { View } from 'react-native';
import type { QuotationLifecycle } from '@/apps/korvel/services/quotations/plenboLifecycleRepository';
import { wholeTimeText } from '@/platform/values/timeTexts';
import { atoms } from '@/ui/atoms';
import { SignatureInk } from '@/ui/forms/SignatureField';
import { inkOf } from '@/ui/forms/signatureInk';
import { FactList } from '@/ui/lists/FactList';
import { Panel } from './Panel';

/** Shows what the customer has said, and when. */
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
                ['Date', wholeTimeText(acceptance.at)],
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
              ['Date', wholeTimeText(cancellation.at)],
            ]}
          />
        </Panel>
      ) : null}
    </>
  );
}
