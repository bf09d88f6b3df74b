import { StyleSheet } from 'react-native';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { PayCharge } from '@/apps/korvel/offline/payroll/types';
import { isNamedUuid } from '@/platform/values/namedUuid';
import { KitButton } from '@/ui/kit/KitButton';

interface ChangeDebtButtonProps {
  debt: Pick<PayCharge, 'id' | 'category'>;
  onPress: () => void;
}

/** Leads to what somebody has typed of a debt. What a receipt or a hand-over has made is mended there. */
export function ChangeDebtButton({ debt, onPress }: ChangeDebtButtonProps) {
  const mayEdit = useCan('payroll.edit', 'payroll.manage');
  return mayEdit && !isNamedUuid(debt.id) ? (
    <KitButton
      compact
      tone="secondary"
      label={debt.category === 'loan' ? 'Change this loan' : 'Change this deduction'}
      onPress={onPress}
      style={styles.start}
    />
  ) : null;
}

const styles = StyleSheet.create({ start: { alignSelf: 'flex-start' } });
