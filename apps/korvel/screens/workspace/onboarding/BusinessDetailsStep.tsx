import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PAYMENT_FLOW_OPTIONS } from '@/apps/korvel/services/session/setup/onboardingRules';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, spacing } from '@/ui/tokens';
import { ChoiceCard } from './ChoiceCard';
import { SectionHeader } from './SectionHeader';
import type { OwnerOnboarding } from './useOwnerOnboarding';

export function BusinessDetailsStep({
  form,
  canChooseEntry,
}: {
  form: OwnerOnboarding;
  canChooseEntry: boolean;
}) {
  const { vertical, details, paymentFlow } = form;
  const say = useVisibleText();

  return (
    <View style={atoms.gapLg}>
      <SectionHeader
        step={2}
        title="Tell us about it"
        subtitle="Two names are enough. You can change them later."
        vertical={vertical}
      />
      <KitSectionCard>
        <View style={atoms.gapLg}>
          <View style={styles.pair}>
            <View style={styles.field}>
              <TextField
                {...details.text('fullName')}
                label="Your name"
                placeholder="Maria Santos"
                autoComplete="name"
                autoCapitalize="words"
                autoFocus={!details.values.fullName}
              />
            </View>
            <View style={styles.field}>
              <TextField
                {...details.text('businessName')}
                label={`${vertical.businessLabel} name`}
                placeholder="As your customers know it"
                autoComplete="organization"
                autoCapitalize="words"
              />
            </View>
          </View>
          <LocationField form={form} />
          <PresetFields form={form} />
        </View>
      </KitSectionCard>

      {paymentFlow ? (
        <View role="radiogroup" aria-label={say('When do customers pay?')} style={atoms.gapSm}>
          <AppText variant="heading">When do customers pay?</AppText>
          <View style={atoms.wrapMd}>
            {PAYMENT_FLOW_OPTIONS.map((option) => (
              <ChoiceCard
                key={option.key}
                title={option.title}
                description={option.description}
                notes={option.options}
                chosen={option.key === paymentFlow}
                vertical={vertical}
                onChoose={() => form.setPaymentFlow(option.key)}
              />
            ))}
          </View>
        </View>
      ) : null}

      {canChooseEntry ? <EntryChoice form={form} /> : null}
    </View>
  );
}

function LocationField({ form }: { form: OwnerOnboarding }) {
  const isDetecting = form.detection === 'detecting';
  return (
    <View style={styles.location}>
      <View style={styles.field}>
        <TextField
          label="Address (optional)"
          placeholder="Street, barangay, city"
          value={form.address}
          onChangeText={form.setAddress}
          autoComplete="street-address"
        />
      </View>
      <KitButton
        label={isDetecting ? 'Finding you…' : 'Use my location'}
        tone="secondary"
        busy={isDetecting}
        onPress={form.detectLocation}
      />
    </View>
  );
}

/** Hides what is the same for almost every business until it is wrong. */
function PresetFields({ form }: { form: OwnerOnboarding }) {
  const { details, vertical } = form;
  const [isOpened, setIsOpened] = useState(false);
  const fields = [
    ['defaultBranchName', `First ${vertical.branchLabel.toLowerCase()}`],
    ['country', 'Country'],
    ['currency', 'Currency'],
    ['timezone', 'Time zone'],
  ] as const;
  const isOpen = isOpened || fields.some(([field]) => details.errors[field]);

  if (!isOpen) {
    const { defaultBranchName, country, currency } = details.values;
    return (
      <View style={atoms.lineMd}>
        <AppText muted translate={false} numberOfLines={2} style={styles.presetText}>
          {[defaultBranchName, country, currency].join(' · ')}
        </AppText>
        <Tappable aria-expanded={false} onPress={() => setIsOpened(true)} hitSlop={12}>
          <AppText style={styles.change}>Change</AppText>
        </Tappable>
      </View>
    );
  }
  return (
    <View style={styles.pair}>
      {fields.map(([field, label]) => (
        <View key={field} style={styles.field}>
          <TextField
            {...details.text(field)}
            label={label}
            autoFocus={isOpened && field === 'defaultBranchName'}
          />
        </View>
      ))}
    </View>
  );
}

function EntryChoice({ form }: { form: OwnerOnboarding }) {
  const { entry, setEntry, vertical } = form;
  const say = useVisibleText();
  return (
    <View role="radiogroup" aria-label={say('How will you open it?')} style={atoms.gapSm}>
      <AppText variant="heading">How will you open it?</AppText>
      <View style={atoms.wrapMd}>
        <ChoiceCard
          title="Start right away"
          description="This device opens your business. No email, no password."
          notes={['Ready now', 'Works offline']}
          chosen={entry === 'device'}
          vertical={vertical}
          onChoose={() => setEntry('device')}
        />
        <ChoiceCard
          title="With an email and password"
          description="Log in from your other phones, tablets and computers too."
          notes={['More devices', 'One more step']}
          chosen={entry === 'account'}
          vertical={vertical}
          onChoose={() => setEntry('account')}
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  pair: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.lg },
  field: { flexGrow: 1, flexBasis: 240, minWidth: 0 },
  location: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end', gap: spacing.md },
  presetText: { flexShrink: 1 },
  change: { color: colors.brand, fontWeight: fontWeight.semibold },
});
