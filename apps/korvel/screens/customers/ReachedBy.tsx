/*
 * Lists a customer's further contacts and addresses, each with a button to remove it, and opens a
 * small form to add one of either kind. Both forms check and tidy what was typed, save through the
 * customer service and then call back to close. The lists are drawn from the customer that is
 * passed in, and no copy is kept here: a row appears or goes once the parent passes a customer
 * that has changed.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { RemovalButton } from '@/apps/korvel/components/forms/RemovalButton';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { addressLineOf } from '@/apps/korvel/services/customers/deliveryPlace';
import { fillText } from '@/platform/values/filledText';
import { isEmailAddress } from '@/platform/values/isEmailAddress';
import { isPhoneNumber } from '@/platform/values/phoneNumbers';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';

/**
 * The chosen key decides which check the value has to pass, and which label and keyboard the field
 * shows.
 */
const KINDS = [
  { key: 'phone', label: 'Phone' },
  { key: 'email', label: 'Email' },
];
/**
 * The form starts on 'delivery', so that key has to stay in this list for the first choice to be
 * marked.
 */
const PLACES = [
  { key: 'home', label: 'Home' },
  { key: 'delivery', label: 'Delivery' },
  { key: 'work', label: 'Work' },
  { key: 'other', label: 'Other' },
];

export interface ReachedByProps {
  customer: Customer;
  /**
   * Passed along with each adding and removing. It may be absent, and the buttons work without it.
   */
  userId?: string;
}

/** More numbers and places of a customer: a daughter's phone, where the rice is delivered. */
export function ReachedBy({ customer: { id, contacts = [], addresses = [] }, userId }: ReachedByProps) {
  // One value for both forms, so the two can never stand open together.
  const [open, setOpen] = useState<'contact' | 'address'>();
  // Builds the removal button for either kind of row. The name goes into the question and into the
  // spoken label, so that rows can be told apart by ear; the work itself comes in as a function
  // and does not run while the row is drawn. Here it is the archiving call for that contact or
  // address.
  const removal = (name: string, remove: () => Promise<unknown>) => (
    <RemovalButton
      label="Remove"
      accessibilityLabel={fillText('Remove {tag}', { tag: name })}
      title={fillText('Remove {tag}?', { tag: name })}
      failedTitle="This was not saved."
      remove={remove}
    />
  );
  const close = () => setOpen(undefined);
  return (
    <View style={atoms.gapSm}>
      {contacts.map(({ id: contactId, label, type, value }) => (
        <KitListRow
          key={contactId}
          translate={false}
          title={value}
          subtitle={label}
          rightSub={removal(value, () => customerService.archiveContact(id, contactId, userId))}
          meta={type === 'email' ? 'Email' : undefined}
        />
      ))}
      {addresses.map((address) => (
        <KitListRow
          key={address.id}
          translate={false}
          title={addressLineOf(address)}
          subtitle={address.label}
          rightSub={removal(addressLineOf(address), () =>
            customerService.archiveAddress(id, address.id, userId),
          )}
        />
      ))}
      <View style={atoms.wrap}>
        <KitButton
          compact
          tone="secondary"
          label="+ Phone"
          accessibilityLabel="Add a number"
          onPress={() => setOpen('contact')}
        />
        <KitButton
          compact
          tone="secondary"
          label="+ Address"
          accessibilityLabel="Add an address"
          onPress={() => setOpen('address')}
        />
      </View>
      {open === 'contact' ? <ContactForm customerId={id} userId={userId} onClose={close} /> : null}
      {open === 'address' ? <AddressForm customerId={id} userId={userId} onClose={close} /> : null}
    </View>
  );
}

interface MoreFormProps {
  customerId: string;
  userId?: string;
  /**
   * Called when a save has succeeded, and given to the dialog as its own way to close.
   */
  onClose: () => void;
}

/**
 * One field takes either a number or an email, depending on the kind chosen. Changing the kind
 * does not empty the field: what was typed stays and is then judged by the other rule.
 */
function ContactForm({ customerId, userId, onClose }: MoreFormProps) {
  const form = useForm({
    start: { type: 'phone', value: '', label: '' },
    // An email is trimmed before it is checked, as it is again when saved, so a stray space at the
    // end does no harm. A number is checked just as typed.
    check: ({ type, value }) => ({
      value:
        type === 'phone'
          ? isPhoneNumber(value)
            ? undefined
            : 'Enter a phone number of at least seven digits.'
          : isEmailAddress(value.trim())
            ? undefined
            : 'Enter a valid email address.',
    }),
    // The label is optional. Left blank or filled with spaces, it is saved as undefined and not as
    // an empty text.
    save: ({ type, value, label }) =>
      customerService.addContact(
        customerId,
        { type: type as 'phone' | 'email', value: value.trim(), label: label.trim() || undefined },
        userId,
      ),
    onSaved: onClose,
  });
  return (
    <FormDialog form={form} title="Another contact" onClose={onClose} alwaysFloating saveLabel="Save">
      <AdaptiveOptionSelector
        accessibilityLabel="Kind of contact"
        options={KINDS}
        {...form.selection('type')}
      />
      <TextField
        label={form.values.type === 'phone' ? 'Phone' : 'Email'}
        inputMode={form.values.type === 'phone' ? 'tel' : 'email'}
        autoCapitalize="none"
        autoFocus
        {...form.text('value')}
      />
      <TextField label="Whose is it? (optional)" placeholder="e.g. Daughter" {...form.text('label')} />
    </FormDialog>
  );
}

/**
 * Only the street is required. City, province, postal code and label may stay empty.
 */
function AddressForm({ customerId, userId, onClose }: MoreFormProps) {
  const form = useForm({
    start: { type: 'delivery', addressLine: '', city: '', province: '', postalCode: '', label: '' },
    // Trimmed first, so a few spaces do not count as a street.
    check: ({ addressLine }) => ({
      addressLine: addressLine.trim() ? undefined : 'Enter the street and house.',
    }),
    save: (values) => {
      // Treats all fields alike: ' Cebu ' becomes 'Cebu', and an empty postal code becomes
      // undefined. It relies on each start value being text, since trim is called on all of them.
      // The field names above go to the service unchanged, so renaming one changes what is saved.
      const typed = Object.entries(values).map(([name, text]) => [name, text.trim() || undefined]);
      return customerService.addAddress(customerId, Object.fromEntries(typed), userId);
    },
    onSaved: onClose,
  });
  return (
    <FormDialog form={form} title="Another address" onClose={onClose} saveLabel="Save">
      <AdaptiveOptionSelector
        accessibilityLabel="Kind of address"
        options={PLACES}
        {...form.selection('type')}
      />
      <TextField label="Street and house" autoFocus {...form.text('addressLine')} />
      <TextField label="City or town" {...form.text('city')} />
      <TextField label="Province" {...form.text('province')} />
      <TextField label="Postal code" inputMode="numeric" {...form.text('postalCode')} />
      <TextField label="What is there? (optional)" placeholder="e.g. Market stall" {...form.text('label')} />
    </FormDialog>
  );
}
