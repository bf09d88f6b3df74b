import { StyleSheet, View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Provider, WorkingHours } from '@/apps/korvel/offline/clinic/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { ClinicService } from '@/apps/korvel/services/clinic/clinicServices';
import { saveProvider, usualHours } from '@/apps/korvel/services/clinic/providers';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { formatPeso, readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { CheckRow } from '@/ui/forms/CheckRow';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { TimeDropdown } from '@/ui/forms/TimeDropdown';
import { spacing } from '@/ui/tokens';

const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
const NOBODY = 'nobody';

interface ProviderFormProps {
  branch: BranchScope;
  provider?: Provider;
  services: readonly ClinicService[];
  onClose: () => void;
}

/** Who sees patients: what they do for how much, when, and which account is theirs. */
export function ProviderForm({ branch, provider, services, onClose }: ProviderFormProps) {
  const session = useVerifiedKorvelSession();
  const { value: accounts = [] } = useLoaded({
    of: branch,
    domains: ['payroll'],
    async load() {
      const people = await employeeService.listEmployees(branch.businessId, branch.branchId);
      return people.flatMap(({ userAccountId, fullName, email }) =>
        userAccountId ? [{ key: userAccountId, label: fullName, isName: true, description: email }] : [],
      );
    },
  });
  const form = useForm({
    start: {
      displayName: provider?.displayName ?? '',
      title: provider?.title ?? '',
      userId: provider?.userId ?? NOBODY,
      phone: provider?.phone ?? '',
      email: provider?.email ?? '',
      licenseNumber: provider?.licenseNumber ?? '',
      taxReceiptNumber: provider?.taxReceiptNumber ?? '',
      narcoticsLicenseNumber: provider?.narcoticsLicenseNumber ?? '',
      serviceIds: (provider?.serviceIds ?? []) as readonly string[],
      fees: Object.fromEntries(
        Object.entries(provider?.professionalFees ?? {}).map(([id, fee]) => [id, String(fee)]),
      ) as Readonly<Record<string, string>>,
      availability: (provider?.availability ?? usualHours()) as readonly WorkingHours[],
      active: provider?.active ?? true,
    },
    check: ({ displayName, fees, serviceIds, availability }) => ({
      displayName: displayName.trim() ? undefined : 'Provider name is required.',
      fees: serviceIds.every((id) => !fees[id]?.trim() || readAmount(fees[id]) >= 0)
        ? undefined
        : 'Enter an amount.',
      availability: availability.every(({ startsAt, endsAt }) => startsAt < endsAt)
        ? undefined
        : 'Closing time must be after opening time.',
    }),
    save(values, changed) {
      const { fees, serviceIds, availability, userId, active, ...texts } = provider ? changed : values;
      const typed = Object.entries(texts).map(([name, text]) => [name, text.trim() || undefined]);
      return saveProvider({
        businessId: branch.businessId,
        branchId: branch.branchId,
        id: provider?.id,
        ...Object.fromEntries(typed),
        ...(active !== undefined && { active }),
        ...(availability && { availability: [...availability] }),
        ...(userId && { userId: userId === NOBODY ? undefined : userId }),
        ...((fees || serviceIds) && {
          serviceIds: [...values.serviceIds],
          // Without a fee of their own, the service's price holds.
          professionalFees: Object.fromEntries(
            values.serviceIds.flatMap((id) =>
              values.fees[id]?.trim() ? [[id, readAmount(values.fees[id])]] : [],
            ),
          ),
        }),
      });
    },
    onSaved: onClose,
    failedTitle: 'Not saved',
  });
  const { serviceIds, fees, availability, active } = form.values;
  const own = session && { key: session.userId, label: 'Myself', description: session.email };
  const others = accounts.filter(({ key }) => key !== own?.key);
  const setDay = (weekday: number, hours: Partial<WorkingHours> | undefined) => {
    const before = availability.find((day) => day.weekday === weekday);
    const rest = availability.filter((day) => day.weekday !== weekday);
    const usual = { weekday, startsAt: '08:00', endsAt: '17:00' };
    form.change({ availability: hours ? [...rest, { ...usual, ...before, ...hours }] : rest });
  };
  return (
    <FormDialog
      form={form}
      title={provider ? 'Edit provider' : 'Add provider'}
      saveLabel="Save"
      maxWidth={560}
      onClose={onClose}
    >
      <TextField
        label="Name"
        required
        autoFocus={!provider}
        autoCapitalize="words"
        placeholder="Dr. Ana Lim"
        {...form.text('displayName')}
      />
      <TextField label="Title" placeholder="General medicine" {...form.text('title')} />
      <AdaptiveOptionSelector
        label="Signs in as"
        hint="They see the patients who were booked with them, and nobody else’s. Staff stand here once they have accepted their invitation."
        options={[{ key: NOBODY, label: 'Nobody yet' }, ...(own ? [own] : []), ...others]}
        {...form.selection('userId')}
      />
      <View style={atoms.wrapMd}>
        <View style={styles.half}>
          <TextField label="License number" {...form.text('licenseNumber')} />
        </View>
        <View style={styles.half}>
          <TextField label="PTR number" {...form.text('taxReceiptNumber')} />
        </View>
        <View style={styles.half}>
          <TextField label="S2 number" {...form.text('narcoticsLicenseNumber')} />
        </View>
      </View>
      <View style={atoms.wrapMd}>
        <View style={styles.half}>
          <TextField label="Phone" inputMode="tel" {...form.text('phone')} />
        </View>
        <View style={styles.half}>
          <TextField label="Email" inputMode="email" autoCapitalize="none" {...form.text('email')} />
        </View>
      </View>
      <AdaptiveOptionSelector
        label="Services"
        options={services
          .filter((service) => service.active || serviceIds.includes(service.id))
          .map(({ id, name }) => ({ key: id, label: name, isName: true }))}
        selectedKeys={serviceIds}
        onSelectionChange={(next) => form.change({ serviceIds: next })}
      />
      {services
        .filter(({ id }) => serviceIds.includes(id))
        .map(({ id, name, price }) => (
          <View key={id} style={atoms.lineMd}>
            <AppText translate={false} style={atoms.fill}>
              {name}
            </AppText>
            <View style={styles.fee}>
              <MoneyField
                aria-label={name}
                placeholder={formatPeso(price).replace('₱', '')}
                value={fees[id] ?? ''}
                onChangeText={(text) => form.change({ fees: { ...fees, [id]: text } })}
              />
            </View>
          </View>
        ))}
      {form.errors.fees ? <AppText style={atoms.danger}>{form.errors.fees}</AppText> : null}
      <AppText role="heading" style={atoms.semibold}>
        Hours
      </AppText>
      {form.errors.availability ? <AppText style={atoms.danger}>{form.errors.availability}</AppText> : null}
      {WEEKDAYS.map((label, weekday) => {
        const hours = availability.find((day) => day.weekday === weekday);
        return (
          <View key={label} style={atoms.lineWrap}>
            <View style={styles.day}>
              <CheckRow
                label={label}
                checked={hours !== undefined}
                onChange={(isOpen) => setDay(weekday, isOpen ? {} : undefined)}
              />
            </View>
            {hours ? (
              <>
                <TimeDropdown
                  compact
                  allowClear={false}
                  value={hours.startsAt}
                  onChange={(startsAt) => setDay(weekday, { startsAt })}
                />
                <TimeDropdown
                  compact
                  allowClear={false}
                  value={hours.endsAt}
                  onChange={(endsAt) => setDay(weekday, { endsAt })}
                />
              </>
            ) : null}
          </View>
        );
      })}
      {provider ? (
        <CheckRow label="Sees patients" checked={active} onChange={(next) => form.change({ active: next })} />
      ) : null}
    </FormDialog>
  );
}

const styles = StyleSheet.create({
  half: { flexGrow: 1, flexBasis: 150 },
  fee: { width: 140 },
  day: { width: 130, marginRight: spacing.sm },
});
