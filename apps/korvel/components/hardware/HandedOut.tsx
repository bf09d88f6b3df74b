import { useState } from 'react';
import { View } from 'react-native';
import { DetailsDialog } from '@/apps/korvel/components/lists/DetailsDialog';
import { instantText } from '@/apps/korvel/components/orders/eventText';
import { SaleDocumentCards } from '@/apps/korvel/components/pos/completion/SaleDocuments';
import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { nameWithPack } from '@/apps/korvel/offline/pos/alikeGoods';
import type { SaleTransaction } from '@/apps/korvel/offline/sales/types';
import { documentSaleOfOrder, openReleaseDocument } from '@/apps/korvel/services/hardware/orderDocuments';
import type { AdvanceOrder } from '@/apps/korvel/services/orders/advanceOrder';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { writeQuantity } from '@/platform/values/typedQuantity';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { useAction } from '@/ui/useAction';
import { ReturnGoodsDialog } from './ReturnGoodsDialog';

type Order = Pick<
  AdvanceOrder,
  'id' | 'businessId' | 'branchId' | 'orderNumber' | 'lines' | 'releases' | 'returns'
>;

/** The papers of a store's order, and each time that goods left for it or came back. */
export function HandedOut({ order }: { order: Order }) {
  const { id: orderId, businessId, branchId, lines, releases, returns } = order;
  const ref = { businessId, branchId, orderId };
  const say = useVisibleText();
  const mayReturn = useCan('pos.use');
  const [sale, setSale] = useState<SaleTransaction>();
  const [paper, setPaper] = useState<{ title: string; html: string }>();
  const [isReturning, setReturning] = useState(false);
  const { action, act } = useAction<'open'>((error) =>
    notify('Document unavailable', (error instanceof Error && error.message) || 'Try again.'),
  );
  const goodsText = (quantities: Readonly<Record<string, number>>) =>
    lines
      .flatMap(({ id, ...goods }) =>
        quantities[id] ? `${writeQuantity(quantities[id])} × ${nameWithPack(goods)}` : [],
      )
      .join(', ');
  return (
    <View style={atoms.gapSm}>
      <View style={atoms.wrap}>
        <KitButton
          compact
          tone="secondary"
          label="Documents"
          busy={action !== null}
          onPress={() => act('open', async () => setSale(await documentSaleOfOrder(ref)))}
          style={atoms.grow}
        />
        {mayReturn && releases.length > 0 ? (
          <KitButton
            compact
            tone="secondary"
            label="Return goods"
            onPress={() => setReturning(true)}
            style={atoms.grow}
          />
        ) : null}
      </View>
      {releases.length > 0 ? (
        <AppText muted variant="caption" style={atoms.semibold}>
          HANDED OUT
        </AppText>
      ) : null}
      {releases.map(({ id, at, receivedBy, quantities }) => (
        <KitListRow
          key={id}
          wraps
          translate={false}
          title={goodsText(quantities)}
          subtitle={[instantText(at), receivedBy].filter(Boolean).join(' · ')}
          right={say('Receipt')}
          onPress={() => act('open', async () => setPaper(await openReleaseDocument(ref, id)))}
        />
      ))}
      {returns.map(({ id, at, returned }) => (
        <KitListRow
          key={id}
          wraps
          translate={false}
          title={goodsText(returned)}
          subtitle={say(fillText('Came back {time}', { time: instantText(at) }))}
        />
      ))}
      {sale ? (
        <DetailsDialog
          title="Dastro Documents"
          subtitle={order.orderNumber}
          onClose={() => setSale(undefined)}
        >
          <SaleDocumentCards sale={sale} />
        </DetailsDialog>
      ) : null}
      {paper ? (
        <HtmlDocumentPreviewModal visible editable {...paper} onClose={() => setPaper(undefined)} />
      ) : null}
      {isReturning ? <ReturnGoodsDialog order={ref} onClose={() => setReturning(false)} /> : null}
    </View>
  );
}
