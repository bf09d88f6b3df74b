import { useState } from 'react';
import { OwnerPinPrompt } from '@/apps/korvel/components/settings/OwnerPinPrompt';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { inventoryCostService } from '@/apps/korvel/services/inventory/inventoryCostService';
import { InsufficientIngredientError, withManagerOverride } from '@/apps/korvel/services/orders/shortages';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText, joinSentences } from '@/platform/values/filledText';
import { useVisibleText } from '@/ui/language/useVisibleText';

const REASON = 'Allowed by the manager PIN at the till';

/** What the books don't have, but the shelf may: a manager lets it go, where the branch leaves that to them. */
export function useShortStock(branch: BranchScope) {
  const say = useVisibleText();
  const [asked, setAsked] = useState<{ text: string; answer: (isAllowed: boolean) => void }>();

  const askManager = (text: string) =>
    new Promise<boolean>((answer) =>
      setAsked({
        text,
        answer(isAllowed) {
          setAsked(undefined);
          answer(isAllowed);
        },
      }),
    );

  return {
    /** Does it again when a manager allows what it lacked. */
    async orAskManager<T>(work: () => Promise<T>): Promise<T> {
      try {
        return await work();
      } catch (failure) {
        if (!(failure instanceof InsufficientIngredientError && failure.isUpToManager)) throw failure;
        if (!(await hasVoidPin(branch))) {
          const advice = 'Set the Owner PIN in Settings before overriding ingredient availability.';
          throw new UserActionError(joinSentences([failure.message, advice]));
        }
        if (!(await askManager(failure.message))) throw failure;
        return withManagerOverride(branch.branchId, REASON, work);
      }
    },

    /** For goods of which none are left by the books. */
    async maySell(name: string): Promise<boolean> {
      const { negativeStockRule } = await inventoryCostService.getPolicy(branch);
      if (negativeStockRule !== 'allow_with_manager_override' || !(await hasVoidPin(branch))) return false;
      return askManager(fillText('By the books, no {name} is left.', { name }));
    },

    prompt: asked ? (
      <OwnerPinPrompt
        title="Manager PIN"
        text={say(asked.text)}
        verify={async (pin) => (await verifyVoidPin(pin, branch)).authorized}
        onAuthorized={() => asked.answer(true)}
        onCancel={() => asked.answer(false)}
      />
    ) : null,
  };
}

export type ShortStock = ReturnType<typeof useShortStock>;
