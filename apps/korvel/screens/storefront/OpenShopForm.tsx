import { ScrollView, StyleSheet, View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { ShopKind } from '@/apps/korvel/services/storefront/shopCloud';
import { shopAddress, storefrontSlug } from '@/apps/korvel/services/storefront/shopLinks';
import { getBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { spacing } from '@/ui/tokens';

export interface NewShop {
  displayName: string;
  contactPhone: string;
  pickupAddress: string;
}

interface OpenShopFormProps {
  kind: ShopKind;
  title: string;
  text: string;
  open: (shop: NewShop) => Promise<unknown>;
}

/** All that a shop needs to begin with: most of it the business has said before, and everything else has a usual value. */
export function OpenShopForm(props: OpenShopFormProps) {
  const { businessId, businessName } = useBusinessWorkspace();
  const { value: profile } = useLoaded({ of: businessId, load: getBusinessProfile });
  if (!profile) return null;
  const { phone = '', address = '' } = profile;
  return (
    <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.page}>
      <ShopFields
        {...props}
        start={{ displayName: businessName, contactPhone: phone, pickupAddress: address }}
      />
    </ScrollView>
  );
}

function ShopFields({ kind, title, text, start, open }: OpenShopFormProps & { start: NewShop }) {
  const form = useForm({
    start,
    check: ({ displayName }) => ({
      displayName: displayName.trim() ? undefined : 'Enter the name that customers know you by.',
    }),
    save: open,
    failedTitle: 'Your store is not open yet.',
  });
  const { displayName } = form.values;
  return (
    <KitSectionCard title={title}>
      <View style={atoms.gapMd}>
        <AppText muted>{text}</AppText>
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
        <TextField label="Public store name" {...form.text('displayName')} />
        <TextField label="Contact phone" keyboardType="phone-pad" {...form.text('contactPhone')} />
        <TextField label="Pickup address" {...form.text('pickupAddress')} />
        {displayName.trim() ? (
          <AppText translate={false} muted variant="caption">
            {shopAddress(kind, storefrontSlug(displayName))}
          </AppText>
        ) : null}
        <KitButton label="Open my store" busy={form.isSaving} onPress={form.submit} />
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  page: { width: '100%', maxWidth: 600, alignSelf: 'center', padding: spacing.md },
});
