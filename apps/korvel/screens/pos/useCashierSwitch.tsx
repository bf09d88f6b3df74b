import { useEffect, useEffectEvent, useState } from 'react';
import { CashierSwitcherModal } from '@/apps/korvel/components/pos/CashierSwitcherModal';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { makeWayForNext } from '@/apps/korvel/components/shell/menu/leaveWorkspace';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { onAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { cashierInMemory, cashierOnReceipts } from '@/apps/korvel/services/session/cashierOnReceipts';
import { CashierButton } from './CashierButton';

/** Who sells at this till, and how the next one takes over. */
export function useCashierSwitch(scope: BranchScope) {
  const session = useVerifiedKorvelSession();
  const [isChoosing, setChoosing] = useState(false);
  const { value: name = '', again } = useLoaded({
    of: [scope, session?.userId],
    load: cashierOnReceipts,
    known: () => cashierInMemory(session?.userId),
  });
  const readAgain = useEffectEvent(again);
  useEffect(() => onAssignedPosCashier(() => readAgain()), []);

  async function change() {
    if (!(await makeWayForNext())) setChoosing(true);
  }

  return {
    change,
    button: name ? <CashierButton name={name} onPress={change} /> : null,
    dialog: (
      <CashierSwitcherModal
        {...scope}
        visible={isChoosing}
        currentCashier={name}
        onClose={() => setChoosing(false)}
        onSwitched={async () => again()}
      />
    ),
  };
}
