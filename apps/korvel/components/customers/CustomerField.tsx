import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { listCustomers } from '@/apps/korvel/services/customers/customerLists';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { fillText } from '@/platform/values/filledText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

/** Finds the customers on file whom somebody may mean who has typed a part of a name or number. */
export function useCustomersLike({ businessId, branchId }: BranchScope, typed: string) {
  const query = typed.trim();
  const { value = [] } = useLoaded({
    of: query ? { businessId, branchId } : undefined,
    by: query,
    domains: ['customers'],
    load: () => listCustomers({ businessId, branchId, query, limit: 20 }),
  });
  return value;
}

interface CustomerFieldProps {
  branch: BranchScope;
  label: string;
  accessibilityLabel?: string;
  name: string;
  customerId?: string;
  onChange: (customer: { customerName: string; customerId?: string }) => void;
  error?: string;
}

/** Somebody on file, or just a name. */
export function CustomerField({
  branch,
  label,
  accessibilityLabel = label,
  name,
  customerId,
  onChange,
  error,
}: CustomerFieldProps) {
  const { businessId, branchId } = branch;
  const query = name.trim();
  const { action, act } = useAction<'add'>(sayFailure('Customer not saved'));
  // Nobody is asked about a name that stood there before.
  const [isTyped, setTyped] = useState(false);
  const isOpen = isTyped && !customerId && query !== '';
  const found = useCustomersLike(branch, isOpen ? query : '');
  const isKnown = found.some((one) => one.customerName.toLowerCase() === query.toLowerCase());
  return (
    <View style={atoms.gapXs}>
      <TextField
        label={label}
        aria-label={accessibilityLabel}
        placeholder="Type customer name or phone"
        value={name}
        onChangeText={(customerName) => {
          setTyped(true);
          onChange({ customerName });
        }}
        error={error}
      />
      {isOpen && found.length > 0 ? (
        <View style={styles.found}>
          {found.slice(0, 5).map(({ id, customerName, phone, businessName }) => (
            <Tappable
              key={id}
              hoveredStyle={atoms.softer}
              onPress={() => onChange({ customerName, customerId: id })}
            >
              <KitListRow translate={false} title={customerName} subtitle={phone || businessName} />
            </Tappable>
          ))}
        </View>
      ) : null}
      {isOpen && !isKnown ? (
        <KitButton
          compact
          tone="quiet"
          label={fillText('Add “{name}” as a customer', { name: query })}
          busy={action !== null}
          onPress={() =>
            act('add', async () => {
              const added = await customerService.findOrCreateCustomer({
                businessId,
                branchId,
                customerName: query,
              });
              onChange({ customerName: added.customerName, customerId: added.id });
            })
          }
          style={styles.add}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  found: {
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radii.md,
    paddingHorizontal: spacing.md,
  },
  add: { alignSelf: 'flex-start' },
});
