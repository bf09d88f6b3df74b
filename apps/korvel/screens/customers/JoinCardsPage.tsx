import { router } from 'expo-router';
import { Fragment, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { PublicPage } from '@/apps/korvel/components/customers/PublicPage';
import { FormField } from '@/apps/korvel/components/forms/FormField';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import {
  faultOfTerms,
  firstTerms,
  MembershipTerms,
} from '@/apps/korvel/screens/customers/cards/MembershipTerms';
import {
  loyaltyPublicService,
  type PublicRegistration,
} from '@/apps/korvel/services/customers/loyaltyPublicService';
import { isEmailAddress } from '@/platform/values/isEmailAddress';
import { isPhoneNumber } from '@/platform/values/phoneNumbers';
import { AppText } from '@/ui/AppText';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { spacing } from '@/ui/tokens';

/** Customers who have scanned the code on the counter get their cards here. */
export function JoinCardsPage({ portal }: { portal: string }) {
  const loaded = useLoaded({
    of: portal,
    load: async () => ({ shop: await loyaltyPublicService.lookupPortal(portal) }),
  });
  const shop = loaded.value?.shop;
  if (shop) return <Join portal={portal} shop={shop} />;
  return (
    <PublicPage>
      {loaded.value ? (
        <KitEmptyState title="This link no longer works." subtitle="Scan the code on the counter again." />
      ) : loaded.state === 'failed' ? (
        <KitEmptyState
          title="The page could not be opened."
          subtitle="Check your connection."
          action={{ label: 'Try again', onPress: loaded.again }}
        />
      ) : (
        <LoadingSpinner />
      )}
    </PublicPage>
  );
}

function Join({ portal, shop }: { portal: string; shop: PublicRegistration }) {
  const membership = shop.programs.find(({ kind }) => kind === 'membership');
  const pass = useRef('');
  const form = useForm({
    start: {
      customerName: '',
      phone: '',
      hasNoPhone: false,
      email: '',
      // A membership costs something: nobody joins it by leaving a tick where it was.
      chosen: shop.programs.flatMap(({ id, kind }) => (kind === 'membership' ? [] : id)),
      terms: firstTerms(membership?.configuration ?? {}),
    },
    check: ({ customerName, phone, hasNoPhone, email, chosen, terms }) => ({
      customerName: customerName.trim() ? undefined : 'Enter your name.',
      phone: hasNoPhone || isPhoneNumber(phone) ? undefined : 'Enter your phone number.',
      email: !hasNoPhone || isEmailAddress(email) ? undefined : 'Enter your email address.',
      terms: membership && chosen.includes(membership.id) ? faultOfTerms(terms) : undefined,
    }),
    async save({ customerName, phone, hasNoPhone, email, chosen: programIds, terms }) {
      const plan = membership?.configuration.plans?.find(({ id }) => id === terms.planId);
      const input = {
        publicToken: portal,
        customerName,
        ...(hasNoPhone ? { email } : { phone }),
        programIds,
        ...(membership &&
          programIds.includes(membership.id) && {
            membershipPaymentMethod: terms.paidBy,
            membershipPaymentReference: terms.reference,
            membershipPlan: plan && { programId: membership.id, plan },
          }),
      };
      pass.current = await loyaltyPublicService.register(input);
    },
    // Not before: whoever is still in a form is asked whether they want to leave it.
    onSaved: () => router.replace({ pathname: '/korvel/loyalty-check', params: { pass: pass.current } }),
    failedTitle: 'You were not added',
  });
  const { chosen } = form.values;
  return (
    <PublicPage title={shop.businessName}>
      <KitSectionCard title="Get your card">
        <View style={styles.fields}>
          <TextField label="Your name" autoCapitalize="words" {...form.text('customerName')} />
          {form.values.hasNoPhone ? (
            <TextField
              label="Your email address"
              inputMode="email"
              autoCapitalize="none"
              {...form.text('email')}
            />
          ) : (
            <TextField label="Your phone number" inputMode="tel" {...form.text('phone')} />
          )}
          <CheckRow
            label="No phone"
            checked={form.values.hasNoPhone}
            onChange={(hasNoPhone) => form.change({ hasNoPhone })}
          />
          {shop.programs.map(({ id, name }) => (
            <Fragment key={id}>
              <CheckRow
                label={name}
                checked={chosen.includes(id)}
                onChange={(isChosen) =>
                  form.change({
                    chosen: isChosen ? [...chosen, id] : chosen.filter((other) => other !== id),
                  })
                }
              />
              {membership?.id === id && chosen.includes(id) ? (
                <FormField form={form} name="terms">
                  {({ value, onChange }) => (
                    <MembershipTerms
                      configuration={membership.configuration}
                      values={value}
                      onChange={onChange}
                    />
                  )}
                </FormField>
              ) : null}
            </Fragment>
          ))}
          <AppText muted variant="caption">
            The shop keeps your name and number for your card. If you had one before, ask for it at the
            counter: your points are on it.
          </AppText>
          {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
          <KitButton label="Get my card" onPress={form.submit} busy={form.isSaving} />
        </View>
      </KitSectionCard>
    </PublicPage>
  );
}

const styles = StyleSheet.create({ fields: { gap: spacing.md } });
