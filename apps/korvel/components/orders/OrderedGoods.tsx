import { View } from 'react-native';
import { countAlike } from '@/apps/korvel/offline/pos/alikeGoods';
import { sheetText } from '@/apps/korvel/offline/pos/measureWords';
import type { AdvanceOrder } from '@/apps/korvel/services/orders/advanceOrder';
import { countedUnit } from '@/platform/values/countedUnit';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { writeQuantity } from '@/platform/values/typedQuantity';
import { KitListRow } from '@/ui/kit/KitListRow';
import { useVisibleText } from '@/ui/language/useVisibleText';

type Line = AdvanceOrder['lines'][number];

/** "7 × 3.6 m Rib-type", "20 bags Cement" */
export const orderedText = ({ quantity, unit, roofing, name }: Line): string =>
  [
    writeQuantity(quantity),
    roofing ? `× ${writeQuantity(roofing.lengthMeters)} m` : unit && countedUnit(quantity, unit),
    name,
  ]
    .filter(Boolean)
    .join(' ');

/** Shows what is wanted, how much of it has left, and the fees and the discount that make up the total. */
export function OrderedGoods({
  order,
}: {
  order: Pick<AdvanceOrder, 'lines' | 'released' | 'additionalCharges' | 'discountTotal'>;
}) {
  const say = useVisibleText();
  const releasedText = (quantity = 0) =>
    quantity > 0 && say(fillText('{quantity} released', { quantity: writeQuantity(quantity) }));
  const ordered = order.lines.flatMap((line) =>
    line.status === 'cancelled' ? [] : { ...line, released: order.released[line.id] },
  );
  return (
    <View>
      {countAlike(ordered).map((line) => (
        <KitListRow
          key={line.id}
          translate={false}
          title={orderedText(line)}
          subtitle={[releasedText(line.released), sheetText(line.roofing), line.note]
            .filter(Boolean)
            .join(' · ')}
          right={formatPeso(line.lineTotal)}
        />
      ))}
      {order.additionalCharges
        .filter(({ isDeposit }) => !isDeposit)
        .map(({ id, label, amount }) => (
          <KitListRow key={id} title={label} right={formatPeso(amount)} />
        ))}
      {order.discountTotal > 0 ? (
        <KitListRow title="Discount" right={formatPeso(0 - order.discountTotal)} />
      ) : null}
    </View>
  );
}
