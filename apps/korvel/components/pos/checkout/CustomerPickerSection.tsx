import { type Ref, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { AttachedCustomer } from './AttachedCustomer';
import { CustomerSearch, type TypedCustomer } from './CustomerSearch';
import { NewCustomerForm } from './NewCustomerForm';

export interface CustomerPickerSectionProps {
  selected?: Customer | null;
  /** The total of the sale, for the points that it would earn. */
  total: number;
  /** `wasAsked`: they are on file since a moment ago, with or without a way to reach them. */
  onSelect: (customer: Customer | undefined, wasAsked?: true) => void;
  businessId: string;
  branchId: string;
  /** Opened to choose somebody: the search is there at once. */
  startsOpen?: boolean;
  /** Leads back for somebody who gives up. */
  onLeave?: () => void;
  typedIn?: Ref<TypedCustomer>;
}

/** The customer of a sale: found, added on the spot, or none. */
export function CustomerPickerSection({
  selected,
  onSelect,
  total,
  startsOpen = false,
  onLeave,
  typedIn,
  ...place
}: CustomerPickerSectionProps) {
  const [step, setStep] = useState<'idle' | 'search' | { name: string }>(startsOpen ? 'search' : 'idle');
  const { people } = useBusinessWorkspace().vertical;
  const done = () => setStep('idle');
  const giveUp = onLeave ?? done;
  function choose(customer: Customer) {
    done();
    onSelect(customer);
  }
  function add(customer: Customer) {
    done();
    onSelect(customer, true);
  }

  if (selected) {
    const remove = () => {
      setStep(startsOpen ? 'search' : 'idle');
      onSelect(undefined);
    };
    return <AttachedCustomer customer={selected} total={total} onRemove={remove} {...place} />;
  }
  if (step === 'search') {
    return (
      <CustomerSearch
        {...place}
        onSelect={choose}
        onAdd={(name) => setStep({ name })}
        onCancel={giveUp}
        typedIn={typedIn}
      />
    );
  }
  if (step !== 'idle') {
    return (
      <NewCustomerForm {...place} startName={step.name} onAdded={add} onCancel={giveUp} typedIn={typedIn} />
    );
  }
  return (
    <Tappable onPress={() => setStep('search')} style={styles.add}>
      <View>
        <AppText style={styles.addText}>{people?.add ?? '+ Add Customer'}</AppText>
        <AppText muted variant="caption" style={atoms.centered}>
          Loyalty & membership
        </AppText>
      </View>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  add: {
    minHeight: 56,
    alignItems: 'center',
    justifyContent: 'center',
    padding: spacing.sm,
    borderRadius: radii.md,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderColor: colors.borderStrong,
  },
  addText: { color: colors.brand, fontWeight: fontWeight.semibold, textAlign: 'center' },
});
