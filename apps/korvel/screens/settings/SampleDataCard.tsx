/*
 * Draws the card in settings that leads into the practice shop and back out of it. Whether the
 * workspace in view is itself a practice one decides the words, the tone of the button and where
 * it goes. A separate load tells whether there are samples to remove, and it is repeated after a
 * removal so that the card follows what is there.
 */
import { View } from 'react-native';
import { RemovalButton } from '@/apps/korvel/components/forms/RemovalButton';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { usePracticeShop } from '@/apps/korvel/components/learning/usePracticeShop';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { isPractice } from '@/apps/korvel/offline/workspace/isPractice';
import { practiceShop } from '@/apps/korvel/services/practice/practiceShop';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useAction } from '@/ui/useAction';

export function SampleDataCard() {
  const { businessId } = useBusinessWorkspace();
  const goTo = usePracticeShop();
  // While there is no answer yet the removal button stays away. It also stays away inside the
  // practice shop, so the samples are removed from the real shop and not from under the person who
  // is using them.
  const { value: hasOne, again } = useLoaded({
    of: businessId,
    load: () => practiceShop.hasOne(businessId),
  });
  const { action, act } = useAction<'go'>(sayFailure('Sample data could not be created.'));
  // Comes from the business id alone: with a practice id the button goes to 'shop', with another
  // one to 'practice'.
  const isThere = isPractice(businessId);

  const go = () => act('go', () => goTo(isThere ? 'shop' : 'practice'));

  return (
    <KitSectionCard title="Practice shop">
      <View style={atoms.gapMd}>
        <AppText muted>
          {isThere
            ? 'You are practising. Nothing here counts, and nothing leaves this device.'
            : 'A shop with sample goods, in which you and your staff can try everything. Nothing of it counts, and nothing leaves this device.'}
        </AppText>
        <View style={atoms.wrap}>
          <KitButton
            compact
            tone={isThere ? 'primary' : 'secondary'}
            label={isThere ? 'Back to your shop' : 'Open the practice shop'}
            busy={action === 'go'}
            onPress={go}
          />
          {hasOne && !isThere ? (
            <RemovalButton
              label="Remove Samples"
              title="Remove sample data?"
              message="Only the practice shop is removed. Your real products, customers, sales and settings remain."
              failedTitle="This was not deleted."
              remove={practiceShop.remove}
              onRemoved={again}
            />
          ) : null}
        </View>
      </View>
    </KitSectionCard>
  );
}
