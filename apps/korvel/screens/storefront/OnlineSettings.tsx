import { ScrollView, StyleSheet, View } from 'react-native';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { OnlineStore } from '@/apps/korvel/offline/storefront/storefrontRecords';
import { paymentSettingsService } from '@/apps/korvel/services/pos/payments/paymentSettingsService';
import {
  type OnlineStoreSettings,
  onlineStoreService,
} from '@/apps/korvel/services/storefront/onlineStoreService';
import { shopAddress } from '@/apps/korvel/services/storefront/shopLinks';
import { fillText } from '@/platform/values/filledText';
import { readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { TimeDropdown } from '@/ui/forms/TimeDropdown';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { SwitchTrack } from '@/ui/kit/KitSwitch';
import { pageColumn } from '@/ui/pageColumn';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, sizing, spacing } from '@/ui/tokens';
import { OldLinkNote } from './ShopLink';
import { SHOP_STATES } from './shopWords';

const TEMPLATES = [
  { key: 'editorial', label: 'Editorial' },
  { key: 'modern', label: 'Modern' },
  { key: 'warm', label: 'Warm' },
];
const COLUMNS = [2, 3, 4].map((count) => ({ key: String(count), label: `${count} columns` }));
const COLOR = /^#[0-9a-f]{6}$/i;

const typed = (amount: number | undefined) => (amount ? String(amount) : '');

function fieldsOf(store: OnlineStore) {
  const { theme } = store;
  return {
    status: store.status as string,
    displayName: store.displayName,
    slug: store.slug,
    description: store.description ?? '',
    contactPhone: store.contactPhone ?? '',
    pickupAddress: store.pickupAddress ?? '',
    openFrom: store.openFrom ?? '',
    openUntil: store.openUntil ?? '',
    allowPickup: store.allowPickup,
    allowStoreDelivery: store.allowStoreDelivery,
    allowCourier: store.allowCourier,
    allowCod: store.allowCod,
    deliveryFee: typed(store.deliveryFee),
    freeDeliveryMinimum: typed(store.freeDeliveryMinimum),
    minimumOrder: typed(store.minimumOrder),
    safetyStock: typed(store.safetyStock),
    deliveryNotes: store.deliveryNotes ?? '',
    primaryColor: theme.primaryColor,
    accentColor: theme.accentColor,
    template: theme.template,
    gridColumns: String(theme.gridColumns),
  };
}

type Fields = ReturnType<typeof fieldsOf>;
const AMOUNTS = ['deliveryFee', 'freeDeliveryMinimum', 'minimumOrder', 'safetyStock'] as const;
const LOOKS = ['primaryColor', 'accentColor', 'template', 'gridColumns'] as const;

/** Answers only the settings that were changed: another phone may have changed the rest. */
function settingsOf(values: Fields, changed: Partial<Fields>): Partial<OnlineStoreSettings> {
  const settings: Record<string, unknown> = { ...changed };
  for (const name of AMOUNTS) if (name in changed) settings[name] = readAmount(values[name]) || undefined;
  if (LOOKS.some((name) => name in changed)) {
    const { primaryColor, accentColor, template, gridColumns } = values;
    settings.theme = { primaryColor, accentColor, template, gridColumns: Number(gridColumns) };
  }
  for (const name of LOOKS) delete settings[name];
  return settings;
}

/** The store's own settings. What is typed stays until it is saved, whatever comes from elsewhere meanwhile. */
export function OnlineSettings({ branch, store }: { branch: BranchScope; store: OnlineStore }) {
  const form = useForm({
    start: fieldsOf(store),
    check: ({ displayName, openFrom, openUntil, primaryColor, accentColor, ...typed }) => ({
      ...Object.fromEntries(
        AMOUNTS.filter((name) => !(readAmount(typed[name]) >= 0)).map((name) => [
          name,
          'Enter an amount like 5 or 12.50.',
        ]),
      ),
      displayName: displayName.trim() ? undefined : 'Enter the name that customers know you by.',
      openUntil: Boolean(openFrom) === Boolean(openUntil) ? undefined : 'Enter both times, or none.',
      primaryColor: COLOR.test(primaryColor) ? undefined : 'Enter a color like #0F766E.',
      accentColor: COLOR.test(accentColor) ? undefined : 'Enter a color like #0F766E.',
    }),
    save: (values, changed) => onlineStoreService.saveSettings(branch, settingsOf(values, changed)),
    failedTitle: 'The store settings were not saved.',
  });
  const { values } = form;
  const toggle = (
    name: 'allowPickup' | 'allowStoreDelivery' | 'allowCourier' | 'allowCod',
    label: string,
  ) => (
    <Tappable
      role="switch"
      aria-checked={values[name]}
      onPress={() => form.change({ [name]: !values[name] })}
      style={styles.toggle}
    >
      <AppText style={atoms.fill}>{label}</AppText>
      <SwitchTrack isOn={values[name]} />
    </Tappable>
  );
  return (
    <View style={atoms.fill}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.page}>
        {form.failure ? <UserFacingErrorCard {...form.failure} onDismiss={form.dismissFailure} /> : null}
        <KitSectionCard title="Storefront settings">
          <View style={atoms.gapMd}>
            <AdaptiveOptionSelector label="Status" options={SHOP_STATES} {...form.selection('status')} />
            <TextField label="Public store name" {...form.text('displayName')} />
            <TextField
              label="Store link"
              autoCapitalize="none"
              autoCorrect={false}
              {...form.text('slug')}
              onChangeText={(text) => form.change({ slug: text.toLowerCase().replace(/[^a-z0-9-]/g, '') })}
            />
            <AppText translate={false} muted variant="caption">
              {shopAddress('online', values.slug).replace(/^https?:\/\//, '')}
            </AppText>
            <OldLinkNote isChanged={values.slug !== store.slug} />
            <TextField label="Description" multiline {...form.longText('description')} />
            <TextField label="Contact phone" keyboardType="phone-pad" {...form.text('contactPhone')} />
            <TextField label="Pickup address" multiline {...form.longText('pickupAddress')} />
          </View>
        </KitSectionCard>
        <KitSectionCard title="Order hours">
          <View style={atoms.gapSm}>
            <AppText muted>
              Outside these hours customers see your goods and cannot order. Empty: always open.
            </AppText>
            <View style={atoms.wrapMd}>
              <View style={styles.half}>
                <TimeDropdown label="Opens" allowClear {...form.choice('openFrom')} />
              </View>
              <View style={styles.half}>
                <TimeDropdown label="Closes" allowClear {...form.choice('openUntil')} />
              </View>
            </View>
          </View>
        </KitSectionCard>
        <KitSectionCard title="Delivery and payment">
          {toggle('allowPickup', 'Pickup')}
          {toggle('allowStoreDelivery', 'Store delivery')}
          {toggle('allowCourier', 'Third-party courier')}
          {toggle('allowCod', 'Cash on delivery')}
          <Wallets branch={branch} />
          <View style={[atoms.wrapMd, styles.amounts]}>
            <View style={styles.half}>
              <MoneyField label="Delivery fee" {...form.text('deliveryFee')} />
            </View>
            <View style={styles.half}>
              <MoneyField label="Free delivery at" {...form.text('freeDeliveryMinimum')} />
            </View>
            <View style={styles.half}>
              <MoneyField label="Minimum order" {...form.text('minimumOrder')} />
            </View>
            <View style={styles.half}>
              <TextField label="Safety stock" keyboardType="decimal-pad" {...form.text('safetyStock')} />
            </View>
          </View>
          <TextField label="Delivery notes" multiline {...form.longText('deliveryNotes')} />
        </KitSectionCard>
        <KitSectionCard title="Live storefront designer">
          <View style={atoms.gapMd}>
            <AppText muted>Polished defaults stay readable while you customize the public page.</AppText>
            <View
              style={[
                styles.preview,
                {
                  backgroundColor: COLOR.test(values.primaryColor) ? values.primaryColor : colors.brandDark,
                  borderColor: COLOR.test(values.accentColor) ? values.accentColor : colors.border,
                },
              ]}
            >
              <AppText translate={false} style={styles.previewName}>
                {values.displayName}
              </AppText>
              <AppText translate={!values.description} style={atoms.onBrand}>
                {values.description || 'Your menu, ready for pickup or delivery.'}
              </AppText>
            </View>
            <View style={atoms.wrapMd}>
              <View style={styles.half}>
                <TextField label="Primary color" autoCapitalize="none" {...form.text('primaryColor')} />
              </View>
              <View style={styles.half}>
                <TextField label="Accent color" autoCapitalize="none" {...form.text('accentColor')} />
              </View>
            </View>
            <AdaptiveOptionSelector label="Design" options={TEMPLATES} {...form.selection('template')} />
            <AdaptiveOptionSelector
              label="Goods in a row on a wide screen"
              options={COLUMNS}
              {...form.selection('gridColumns')}
            />
          </View>
        </KitSectionCard>
      </ScrollView>
      <View style={styles.footer}>
        <KitButton
          label={form.isSaving ? 'Saving…' : 'Save storefront'}
          busy={form.isSaving}
          disabled={!form.isChanged}
          onPress={form.submit}
          style={styles.save}
        />
      </View>
    </View>
  );
}

/** Tells by which wallets orders can be paid: those of the branch, which are set in its cashbox. */
function Wallets({ branch }: { branch: BranchScope }) {
  const { value: wallets } = useLoaded({
    of: branch,
    domains: ['settings'],
    load: () => paymentSettingsService.walletsShown(branch),
  });
  if (!wallets) return null;
  return (
    <View style={[atoms.lineWrap, styles.wallets]}>
      <AppText muted style={styles.half}>
        {wallets.length > 0
          ? fillText('Once you have approved an order, customers can also pay it with {wallets}.', {
              wallets: wallets.join(', '),
            })
          : 'Customers pay when they get the goods. To be paid with GCash or Maya as well, enter your account there.'}
      </AppText>
      <KitButton
        compact
        tone="secondary"
        label="Payment Methods"
        onPress={() => void pushRoute('/korvel/cash?tab=payment-methods')}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  page: {
    ...pageColumn,
    gap: spacing.md,
    paddingVertical: spacing.md,
  },
  half: { flexGrow: 1, flexBasis: 150, minWidth: 0 },
  toggle: { flexDirection: 'row', alignItems: 'center', minHeight: 48, gap: spacing.md },
  wallets: { minHeight: 48 },
  amounts: { paddingVertical: spacing.md },
  preview: { padding: spacing.lg, borderRadius: radii.lg, borderWidth: 3, gap: spacing.xs },
  previewName: { color: colors.textOnBrand, fontSize: fontSize.title, fontWeight: fontWeight.bold },
  footer: {
    padding: spacing.md,
    borderTopWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  save: { width: '100%', maxWidth: sizing.contentMaxWidth, alignSelf: 'center' },
});
