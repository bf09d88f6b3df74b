import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { usePracticeShop } from '@/apps/korvel/components/learning/usePracticeShop';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { useGuidedWalkthrough } from '@/ui/context/guidedWalkthrough';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';
import { BannerStrip } from './BannerStrip';

/**
 * Says that this is practice: whoever comes to the till next would look for their goods, or sell real ones
 * among samples.
 */
export function PracticeBanner() {
  const { businessId } = useBusinessWorkspace();
  const { active: isGuided } = useGuidedWalkthrough();
  const goTo = usePracticeShop();
  const { action, act } = useAction<'leave'>(sayFailure('The practice shop could not be left.'));
  // A guide leads back by itself.
  if (!isPractice(businessId) || isGuided) return null;
  return (
    <BannerStrip title="You are practising" detail="Nothing here counts.">
      <KitButton
        compact
        label="Back to your shop"
        busy={action !== null}
        onPress={() => act('leave', () => goTo('shop'))}
      />
    </BannerStrip>
  );
}
