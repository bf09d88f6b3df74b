import { useEffect, useRef } from 'react';
import { type TextInput, View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { readOptionalNumber } from '@/apps/korvel/services/catalog/validateProductEditorValue';
import { countStock, type StockedItem } from '@/apps/korvel/services/inventory/stockCommands';
import { allInCart, outOfStock } from '@/apps/korvel/services/pos/posCatalog';
import { AppText } from '@/ui/AppText';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';

export interface CountHereDialogProps {
  item: StockedItem & { name: string; unit: string };
  /** The books have no more than the cart has; else none at all. */
  isInCart?: boolean;
  onClose: () => void;
  onCounted: (counted: number) => void;
}

/** The customer holds what the books don't have: whoever may correct them does so without leaving the sale. */
export function CountHereDialog({ item, isInCart = false, onClose, onCounted }: CountHereDialogProps) {
  const maySeeStock = useCan('inventory.manage');
  const [title, subtitle] = isInCart ? allInCart(item.name) : outOfStock(item.name);
  const read = (text: string) => readOptionalNumber(text) ?? 0;
  const form = useForm({
    start: { counted: '' },
    check: ({ counted }) => (read(counted) > 0 ? {} : { counted: 'Enter a quantity greater than 0.' }),
    save: ({ counted }) => countStock(item, read(counted), 'Counted at the till'),
    failedTitle: 'Stock was not changed',
    onSaved() {
      onClose();
      onCounted(read(form.values.counted));
    },
  });
  const { ref: register, ...counted } = form.text('counted');
  const field = useRef<TextInput>(null);
  useEffect(() => {
    // Over a phone's cart, that keeps the focus until this layer lies on it.
    const timer = setTimeout(() => field.current?.focus(), 100);
    return () => clearTimeout(timer);
  }, []);
  return (
    <KeyboardSafeFormModal
      visible
      title={title}
      subtitle={subtitle}
      onClose={() => form.leave(onClose)}
      alwaysFloating
      centered
      maxWidth={420}
      preferredHeight="content"
      footer={
        <View style={{ flex: 1, flexDirection: 'row', gap: spacing.sm }}>
          {maySeeStock ? (
            <KitButton
              label="Open Inventory"
              tone="secondary"
              onPress={() => {
                onClose();
                void pushRoute('/korvel/inventory');
              }}
              style={{ flex: 1 }}
            />
          ) : null}
          <KitButton label="Add to cart" busy={form.isSaving} onPress={form.submit} style={{ flex: 1 }} />
        </View>
      }
    >
      <View style={{ gap: spacing.md }}>
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
        <TextField
          label="How many do you have?"
          placeholder="0"
          ref={(input) => {
            field.current = input;
            register(input);
          }}
          inputMode="decimal"
          right={
            <AppText translate={false} muted>
              {item.unit}
            </AppText>
          }
          {...counted}
        />
        {isInCart ? <AppText muted>Count those in the cart, too.</AppText> : null}
      </View>
    </KeyboardSafeFormModal>
  );
}
