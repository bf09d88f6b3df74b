import UserPlus from 'lucide-react-native/icons/user-plus';
import { useState } from 'react';
import { View } from 'react-native';
import { SearchField } from '@/apps/korvel/components/lists/SearchField';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { listCustomers } from '@/apps/korvel/services/customers/customerLists';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { colors, spacing } from '@/ui/tokens';
import { NewCustomerDialog } from './NewCustomerDialog';
import type { StepProps } from './stepProps';

const MOST_FOUND = 8;
const list = { paddingHorizontal: spacing.lg };

/** Whom the quotation is for: one tap, or a name and a number. */
export function CustomerStep({ writing, customer, onOpenStep }: StepProps) {
  const { businessId, branchId } = writing.draft;
  const branch = { businessId, branchId };
  const [query, setQuery] = useState('');
  const [isNew, setNew] = useState(false);
  const { value: found } = useLoaded({
    of: branch,
    by: query,
    domains: ['customers'],
    load: () => listCustomers({ ...branch, query, limit: MOST_FOUND }),
  });
  function choose(customerId: string) {
    writing.change((draft) => ({ ...draft, customerId }));
    onOpenStep(1, true);
  }
  return (
    <>
      <SearchField placeholder="Search by name or phone…" value={query} onChange={setQuery} />
      <KitButton
        tone="secondary"
        label="New customer"
        icon={<UserPlus size={18} color={colors.brand} />}
        onPress={() => setNew(true)}
      />
      {found && found.length > 0 ? (
        <KitSectionCard padded={false}>
          <View style={list}>
            {found.map(({ id, customerName, businessName, phone, address }, index) => (
              <KitListRow
                key={id}
                translate={false}
                title={customerName}
                subtitle={[businessName, phone, address].filter(Boolean).join(' · ')}
                right={id === customer?.id ? '✓' : undefined}
                last={index === found.length - 1}
                onPress={() => choose(id)}
              />
            ))}
          </View>
        </KitSectionCard>
      ) : found ? (
        <AppText muted style={atoms.centered}>
          {query ? 'Nobody is on file by that name or number.' : 'No customers yet.'}
        </AppText>
      ) : null}
      {isNew ? (
        <NewCustomerDialog
          branch={branch}
          startName={query}
          onAdded={({ id }) => {
            setNew(false);
            choose(id);
          }}
          onClose={() => setNew(false)}
        />
      ) : null}
    </>
  );
}
