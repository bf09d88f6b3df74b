import { useRef, useState } from 'react';
import { View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { leaveForms, useUnsavedChanges } from '@/apps/korvel/components/forms/unsavedChanges';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { TypedProject } from '@/apps/korvel/components/hardware/ProjectPickerSection';
import { QuotedPrice } from '@/apps/korvel/components/hardware/QuotedPrice';
import { OrderLinesEditor } from '@/apps/korvel/components/orders/OrderLinesEditor';
import { CustomerPickerSection } from '@/apps/korvel/components/pos/checkout/CustomerPickerSection';
import type { TypedCustomer } from '@/apps/korvel/components/pos/checkout/CustomerSearch';
import { OrderDetailsPanel } from '@/apps/korvel/components/pos/checkout/OrderDetailsPanel';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import { useSaleCustomer } from '@/apps/korvel/components/pos/useSaleCustomer';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  createHardwareQuotation,
  type HardwareQuotation,
  reviseHardwareQuotation,
} from '@/apps/korvel/services/hardware/quotations';
import { createPosCart } from '@/apps/korvel/services/pos/cart/posCart';
import { formatPeso, readAmount, roundMoney, writeAmount } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { MoneyField } from '@/ui/forms/MoneyField';

interface QuotationFormProps {
  branch: BranchScope;
  /** Absent: a new one. */
  quotation?: HardwareQuotation;
  onSaved: (id: string) => void;
  onClose: () => void;
}

/** The quotation in a cart that is nobody's till: it is priced as it will be sold. */
function openCart(businessId: string, quotation: HardwareQuotation | undefined) {
  const cart = createPosCart(businessId, { isOfOneOrder: true });
  if (quotation) {
    const lines = quotation.lines.map((line) => ({ ...line, availableStock: undefined }));
    cart.resumeAdvanceOrder({ ...quotation, lines });
  } else cart.selectOrderType('take_out');
  return cart;
}

/** Whom it is for, what they want at which price, and how it reaches them. */
export function QuotationForm({ branch, quotation, onSaved, onClose }: QuotationFormProps) {
  const [id] = useState(() => quotation?.id ?? newUuid());
  const [cart] = useState(() => openCart(branch.businessId, quotation));
  const view = usePosLocalState(cart);
  const [before] = useState(view.activeDraftUpdatedAt);
  useUnsavedChanges(view.activeDraftUpdatedAt !== before);
  const { customer, attach } = useSaleCustomer(cart, view);
  const typedIn = useRef<TypedCustomer>(null);
  const typedProject = useRef<TypedProject>(null);
  const form = useForm({
    start: { deposit: quotation?.depositAmount ? writeAmount(quotation.depositAmount) : '' },
    check: ({ deposit }) => ({
      deposit: readAmount(deposit) >= 0 ? undefined : 'Enter the deposit in pesos.',
    }),
    async save({ deposit }) {
      if (!customer) await typedIn.current?.enter();
      await typedProject.current?.enter();
      const terms = { id, depositAmount: roundMoney(readAmount(deposit)) };
      if (quotation) await reviseHardwareQuotation(branch, cart, terms);
      else await createHardwareQuotation(branch, cart, terms);
      onSaved(id);
    },
    failedTitle: 'Quotation not saved',
  });
  return (
    <FormDialog
      // Goods that were put into the cart are lost as well.
      form={{ ...form, leave: leaveForms }}
      title={quotation ? 'Edit quotation' : 'New hardware quotation'}
      saveLabel={quotation ? 'Save quotation' : 'Create quotation'}
      maxWidth={720}
      pinnedHeader={
        <View style={atoms.line}>
          <AppText muted style={atoms.fill}>
            Total
          </AppText>
          <AppText translate={false} aria-live="polite" variant="title">
            {formatPeso(view.due)}
          </AppText>
        </View>
      }
      onClose={onClose}
    >
      <CustomerPickerSection
        {...branch}
        startsOpen={!quotation}
        selected={customer}
        total={view.due}
        onSelect={attach}
        typedIn={typedIn}
      />
      <OrderLinesEditor
        cart={cart}
        below={(line) => <QuotedPrice line={line} cart={cart} branch={branch} />}
      />
      <OrderDetailsPanel scope={branch} cart={cart} vertical="hardware" typedProject={typedProject} />
      <MoneyField label="Deposit" {...form.text('deposit')} />
    </FormDialog>
  );
}
