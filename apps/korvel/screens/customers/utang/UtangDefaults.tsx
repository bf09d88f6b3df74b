import { useState } from 'react';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { settingsOf } from '@/apps/korvel/services/customers/creditBook';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { KitButton } from '@/ui/kit/KitButton';
import { UtangSettingsDialog } from './UtangSettingsDialog';

/** How much somebody may owe who buys on utang for the first time, and the way to change that. */
export function UtangDefaults({ branch }: { branch: BranchScope }) {
  const mayChange = useCan('credit.edit');
  const [isOpen, setOpen] = useState(false);
  const { value: settings } = useLoaded({
    of: branch,
    domains: ['credit'],
    load: () => settingsOf(branch),
  });
  if (!settings || !mayChange) return null;
  const { defaultCreditLimit, creditTermDays } = settings;
  return (
    <>
      <KitButton
        label={fillText('New accounts: up to {limit}, {days} days', {
          limit: formatPeso(defaultCreditLimit),
          days: creditTermDays,
        })}
        tone="quiet"
        compact
        onPress={() => setOpen(true)}
      />
      {isOpen ? <UtangSettingsDialog branch={branch} onClose={() => setOpen(false)} /> : null}
    </>
  );
}
