/*
 * Lets a customer report a payment towards their balance: how it was paid, how much, and for a
 * wallet the reference and a screenshot. The payment options of the account decide which ways are
 * offered and supply the wallet's name, number and QR picture. The chosen way then steers the
 * rest, namely what is shown, what is required and what is sent. Nothing here lowers the balance;
 * the form only submits the report and tells its parent.
 */
import { useState } from 'react';
import { Image, StyleSheet } from 'react-native';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import {
  loyaltyPublicService,
  type PublicCredit,
} from '@/apps/korvel/services/customers/loyaltyPublicService';
import { ownPicture } from '@/platform/cloud/ownPicture';
import { notify } from '@/platform/device/dialogs';
import { pickImage, transformImage } from '@/platform/paper/images';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, readAmount, writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';

/**
 * These words are also the start of the field names in the payment options, so they must match
 * them letter for letter.
 */
type Method = 'counter_cash' | 'gcash' | 'maya';

const LABELS: Record<Method, string> = { counter_cash: 'At the counter', gcash: 'GCash', maya: 'Maya' };
/** Legible, and far below what the cloud takes. */
const PROOF_WIDTH = 900;

export interface ReportPaymentProps {
  publicToken: string;
  credit: PublicCredit;
  /**
   * Runs after the report has gone through. Leaving without sending calls onClose instead.
   */
  onSent: () => void;
  onClose: () => void;
}

/** A customer pays part of their utang from home, and shows that they did. */
export function ReportPayment({ publicToken, credit, onSent, onClose }: ReportPaymentProps) {
  const { balance, payment_options: ways } = credit.account;
  // The reduced picture, not the one from the gallery. It lives outside the form's values, so the
  // form's check does not see it, and a report can be sent without it.
  const [proof, setProof] = useState<string>();
  const { action, act } = useAction<'pick'>();
  // Only a plain true switches a way on. The order matters: the first one offered becomes the
  // starting choice, so the counter is preselected only when no wallet is on.
  const methods = (['gcash', 'maya', 'counter_cash'] as const).filter((key) => ways[key] === true);
  // Starts with the whole balance, which the customer may lower. With no way offered, it falls
  // back to the counter.
  const form = useForm({
    start: { amount: writeAmount(balance), method: methods[0] ?? 'counter_cash', reference: '' },
    // With a balance of 500, an amount of 500 passes, while 0 and 501 do not. A wallet needs a
    // reference that is more than spaces; the counter needs none.
    check: ({ amount, method, reference }) => ({
      amount:
        readAmount(amount) > 0 && readAmount(amount) <= balance
          ? undefined
          : 'Enter an amount no greater than the current utang balance.',
      reference: method === 'counter_cash' || reference.trim() ? undefined : 'Enter the reference number.',
    }),
    // The screenshot is left out for the counter, even if one was attached before the customer
    // changed their mind about how to pay.
    save: ({ amount, method, reference }) =>
      loyaltyPublicService.submitCreditPayment({
        publicToken,
        amount: readAmount(amount),
        paymentMethod: method as Method,
        paymentReference: reference,
        proofDataUrl: method === 'counter_cash' ? undefined : proof,
      }),
    onSaved: onSent,
    failedTitle: 'The payment was not sent',
  });
  const method = form.values.method as Method;
  // For 'gcash' and 'account_name' this reads ways.gcash_account_name. Anything that is not a text
  // with something in it becomes undefined, so the line with name and number can drop the missing
  // part along with its dot.
  const wallet = (part: string) => {
    const value = ways[`${method}_${part}`];
    return typeof value === 'string' && value ? value : undefined;
  };
  const pick = () =>
    act('pick', async () => {
      // A picture that cannot be read is dealt with right here by a message. The proof is set
      // last, so an earlier screenshot survives both a failure and a picker closed without a
      // choice.
      try {
        const picked = await pickImage();
        if (picked.status !== 'picked') return;
        const { uri, width } = picked.image;
        // Only ever makes smaller: a width of 3000 becomes 900, one of 600 stays 600. An unknown
        // or zero width counts as 900.
        const resize = { width: Math.min(width || PROOF_WIDTH, PROOF_WIDTH) };
        setProof((await transformImage(uri, { resize, format: 'jpeg', quality: 0.7, embed: true })).uri);
      } catch {
        await notify('Upload failed', 'The picture could not be opened. Please try another one.');
      }
    });
  const qr = ownPicture(wallet('qr_image'));
  return (
    <FormDialog
      form={form}
      title="Pay utang"
      subtitle={fillText('You owe {amount}', { amount: formatPeso(balance) })}
      onClose={onClose}
      saveLabel="Send to the shop"
    >
      {methods.length > 1 ? (
        <AdaptiveOptionSelector
          accessibilityLabel="Paid by"
          options={methods.map((key) => ({ key, label: LABELS[key] }))}
          {...form.selection('method')}
        />
      ) : null}
      {method === 'counter_cash' ? (
        <AppText muted>Tell the shop that you are coming to pay. It counts once they have the money.</AppText>
      ) : (
        <>
          {qr ? (
            <Image source={{ uri: qr }} aria-label="QR code to pay" resizeMode="contain" style={styles.qr} />
          ) : null}
          <AppText translate={false} style={atoms.centered}>
            {[wallet('account_name'), wallet('account_number')].filter(Boolean).join(' · ')}
          </AppText>
        </>
      )}
      <MoneyField label="Amount" {...form.text('amount')} />
      {method === 'counter_cash' ? null : (
        <>
          <TextField label="Reference number" {...form.text('reference')} />
          {proof ? (
            <Image
              source={{ uri: proof }}
              aria-label="Proof of payment"
              resizeMode="contain"
              style={styles.qr}
            />
          ) : null}
          <KitButton
            label={proof ? 'Choose another screenshot' : 'Attach the screenshot'}
            tone="secondary"
            busy={action !== null}
            onPress={pick}
          />
        </>
      )}
    </FormDialog>
  );
}

/**
 * The shop's QR code and the customer's screenshot share this frame. Both are drawn with
 * "contain", so neither is cropped.
 */
const styles = StyleSheet.create({
  qr: { width: '100%', height: 260 },
});
