import { useState } from 'react';
import { DetailsDialog } from '@/apps/korvel/components/lists/DetailsDialog';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { PlenboQuotationLine } from '@/apps/korvel/offline/orders/quotations/quotation';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import { sumsOfLine } from '@/apps/korvel/offline/orders/quotations/quotedSums';
import { changeLine, readPrice } from '@/apps/korvel/services/quotations/draftEdits';
import { formatPeso, formatPrice, plainPrice } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { DiscountFields } from './DiscountFields';
import type { QuotationDraft } from './useQuotationDraft';

interface LineDialogProps {
  writing: QuotationDraft;
  lineId: string;
  onClose: () => void;
}

/** The words, price and discount of one line. */
export function LineDialog({ writing, lineId, onClose }: LineDialogProps) {
  const mayManage = useCan(quotationRights.manage);
  const mayWrite = useCan(quotationRights.write);
  const [typed, setTyped] = useState<string>();
  const group = writing.draft.groups.find(({ lines }) => lines.some(({ id }) => id === lineId));
  const line = group?.lines.find(({ id }) => id === lineId);
  if (!group || !line) return null;
  const { description, catalogItemId, finalUnitPrice, discount, lineType } = line;
  const set = (fields: Partial<PlenboQuotationLine>) =>
    writing.change((draft) => changeLine(draft, lineId, fields));
  const { base } = sumsOfLine(line);
  // Goods that are sold at the till have their price there.
  const mayPrice = !catalogItemId || mayManage;
  return (
    <DetailsDialog title={description} subtitle={group.name || 'General items'} onClose={onClose}>
      {catalogItemId ? null : (
        <TextField
          label="Description"
          multiline
          value={description}
          onChangeText={(text) => set({ description: text })}
        />
      )}
      {lineType === 'note' ? null : (
        <>
          {mayPrice ? (
            <MoneyField
              label="Unit price"
              value={typed ?? plainPrice(finalUnitPrice)}
              onChangeText={(text) => {
                setTyped(text);
                set({ finalUnitPrice: readPrice(text) });
              }}
              onBlur={() => setTyped(undefined)}
            />
          ) : null}
          <AppText translate={false} muted>
            {`${line.quantity} × ${formatPrice(finalUnitPrice)} = ${formatPeso(base)}`}
          </AppText>
          {mayWrite ? (
            <DiscountFields
              label="Discount"
              base={base}
              discount={discount}
              onChange={(next) => set({ discount: next })}
            />
          ) : null}
        </>
      )}
      <KitButton label="Done" onPress={onClose} />
    </DetailsDialog>
  );
}

export function DocumentDiscountDialog({ writing, onClose }: Omit<LineDialogProps, 'lineId'>) {
  const { totals, documentDiscount } = writing.draft;
  return (
    <DetailsDialog title="Discount on the whole quotation" onClose={onClose}>
      <DiscountFields
        label="Discount"
        base={totals.amountAfterDiscounts + totals.documentDiscountTotal}
        discount={documentDiscount}
        onChange={(next) => writing.change((draft) => ({ ...draft, documentDiscount: next }))}
      />
      <KitButton label="Done" onPress={onClose} />
    </DetailsDialog>
  );
}
