import { Redirect, useLocalSearchParams } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { type ScrollView, StyleSheet, View } from 'react-native';
import { useCashierViewMode } from '@/apps/korvel/components/employees/useCashierViewMode';
import { KorvelLoadingScreen } from '@/apps/korvel/components/shell/loading/KorvelLoadingScreen';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import { ReadableDevice } from '@/apps/korvel/screens/session/ReadableDevice';
import { BUSINESS_VERTICALS } from '@/apps/korvel/services/editions/businessVerticals';
import {
  findOnboardingOwner,
  type OnboardingOwner,
} from '@/apps/korvel/services/session/setup/onboardingStart';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, radii, spacing } from '@/ui/tokens';
import { AddOwnerLogin } from './onboarding/AddOwnerLogin';
import { BusinessDetailsStep } from './onboarding/BusinessDetailsStep';
import { OwnerAccessStep } from './onboarding/OwnerAccessStep';
import { SectionHeader } from './onboarding/SectionHeader';
import { type OwnerOnboarding, useOwnerOnboarding } from './onboarding/useOwnerOnboarding';
import { VerticalCard } from './onboarding/VerticalCard';
import { SetupPage } from './SetupPage';

export interface OwnerOnboardingScreenProps {
  /** The vertical of an edition's own build, which offers no other. */
  initialVertical?: BusinessVerticalId;
}

type Link = { email?: string; vertical?: string; mode?: string };

export function OwnerOnboardingScreen(props: OwnerOnboardingScreenProps) {
  const { mode } = useLocalSearchParams<Link>();
  const { active: isCounter } = useCashierViewMode();
  // Counter staff at the owner's device begin no business in the owner's name.
  if (isCounter) return <Redirect href="/korvel/dashboard" />;
  return (
    <ReadableDevice>{mode === 'account' ? <AddOwnerLogin /> : <NewBusiness {...props} />}</ReadableDevice>
  );
}

function NewBusiness({ initialVertical }: OwnerOnboardingScreenProps) {
  const { email = '', vertical, mode } = useLocalSearchParams<Link>();
  const isAdding = mode === 'add';
  const [owner, setOwner] = useState<OnboardingOwner | null>(null);

  useEffect(() => {
    let left = false;
    findOnboardingOwner({ email, isAdding }).then((found) => !left && setOwner(found));
    return () => {
      left = true;
    };
  }, [email, isAdding]);

  if (!owner) return <KorvelLoadingScreen />;
  const wanted = offered.find(({ id }) => id === vertical)?.id;
  return (
    <Onboarding
      owner={owner}
      fixedVertical={initialVertical}
      vertical={initialVertical ?? wanted}
      isAdding={isAdding}
    />
  );
}

interface OnboardingProps {
  owner: OnboardingOwner;
  fixedVertical?: BusinessVerticalId;
  vertical?: BusinessVerticalId;
  isAdding: boolean;
}

function Onboarding({ owner, fixedVertical, vertical, isAdding }: OnboardingProps) {
  const { entry, email, name, canChooseEntry } = owner;
  const form = useOwnerOnboarding({ vertical, entry, email, ownerName: name, isAddingBusiness: isAdding });
  const { step, error } = form;
  const scroll = useRef<ScrollView>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new step or problem is read from its top
  useEffect(() => scroll.current?.scrollTo({ y: 0, animated: false }), [step, error]);

  return (
    <SetupPage vertical={form.vertical} scrollRef={scroll} footer={<Actions form={form} />}>
      {error ? (
        <UserFacingErrorCard
          {...error}
          reportContext={{ route: '/korvel/onboarding', role: 'owner' }}
          onDismiss={form.clearError}
        />
      ) : null}
      {step === 1 ? <VerticalStep form={form} fixedVertical={fixedVertical} /> : null}
      {step === 2 ? <BusinessDetailsStep form={form} canChooseEntry={canChooseEntry} /> : null}
      {step === 3 ? <OwnerAccessStep form={form} /> : null}
    </SetupPage>
  );
}

const offered = BUSINESS_VERTICALS.filter(({ livesAt }) => !livesAt);

function VerticalStep({
  form,
  fixedVertical,
}: {
  form: OwnerOnboarding;
  fixedVertical?: BusinessVerticalId;
}) {
  const say = useVisibleText();
  const verticals = fixedVertical ? offered.filter((vertical) => vertical.id === fixedVertical) : offered;
  return (
    <View style={atoms.gapLg}>
      <SectionHeader
        step={1}
        title="What do you run?"
        subtitle="Korvel then speaks your language, with the tools for your kind of business."
        vertical={form.vertical}
      />
      <View role="radiogroup" aria-label={say('What do you run?')} style={atoms.wrapMd}>
        {verticals.map((vertical) => (
          <VerticalCard
            key={vertical.id}
            vertical={vertical}
            chosen={form.isChosen && vertical.id === form.vertical.id}
            onChoose={() => form.chooseVertical(vertical.id)}
          />
        ))}
      </View>
    </View>
  );
}

function Actions({ form }: { form: OwnerOnboarding }) {
  const { step, lastStep, vertical, busy } = form;
  const isLast = step === lastStep;
  return (
    <View style={atoms.gapMd}>
      <View style={styles.progress} aria-hidden>
        {Array.from({ length: lastStep }, (_, index) => (
          <View
            // biome-ignore lint/suspicious/noArrayIndexKey: the steps are their numbers
            key={index}
            style={[styles.segment, index < step && { backgroundColor: vertical.accent }]}
          />
        ))}
      </View>
      <View style={atoms.line}>
        <KitButton label="Back" tone="quiet" disabled={busy} onPress={form.goBack} />
        <KitButton
          label={isLast ? 'Create my business' : 'Continue'}
          busy={busy}
          onPress={isLast ? form.createBusinessAccount : form.continueToNextStep}
          style={atoms.grow}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  progress: { flexDirection: 'row', gap: spacing.xs },
  segment: { flex: 1, height: 4, borderRadius: radii.pill, backgroundColor: colors.accentSoft },
});
