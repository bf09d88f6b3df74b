/** @jsxImportSource preact */
import { useState } from 'preact/hooks';
import { NoAnswer } from '@/apps/public/kit/cloud';
import { Button, Choices, Field, Notice, Sheet, useWork } from '@/apps/public/kit/controls';
import { say } from '@/apps/public/kit/say';
import { ownPicture } from '@/platform/cloud/ownPicture';
import { formatPeso, readAmount, writeAmount } from '@/platform/values/money';
import {
  type Credit,
  isKnownPayment,
  leftToPay,
  type PaymentMethod,
  type PublicCustomerCard,
  submitCreditPayment,
} from './customerCard';

const NAMES = { gcash: 'GCash', maya: 'Maya' };
/** Legible, and far below what the cloud takes. */
const PROOF_WIDTH = 900;

/**
 * Turns the chosen file into a JPEG data URL, small enough to be sent along with the payment as
 * text. It rejects when the browser cannot read the file as a picture, which the file input below
 * turns into a message.
 */
async function proofOf(file: File): Promise<string> {
  const address = URL.createObjectURL(file);
  try {
    const picture = new Image();
    picture.src = address;
    // Until this is done the picture has no width, and the scale below could not be worked out.
    await picture.decode();
    const canvas = document.createElement('canvas');
    // Only ever shrinks: 3000 wide gives 0.3 and so 900, while 600 wide stays as it is. The height
    // uses the same factor, which keeps the proportions.
    const scale = Math.min(1, PROOF_WIDTH / picture.width);
    canvas.width = picture.width * scale;
    canvas.height = picture.height * scale;
    canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL('image/jpeg', 0.7);
  } finally {
    // Also runs after a failure. Otherwise the browser would hold on to the file for as long as
    // the page is open.
    URL.revokeObjectURL(address);
  }
}

interface PayUtangProps {
  token: string;
  credit: Credit;
  onClose: () => void;
  /** Reads the card once more: something was paid at the counter meanwhile. */
  again: () => Promise<PublicCustomerCard | null>;
  /** Called with what the page says about it. */
  onSent: (message: string) => Promise<unknown>;
}

/** A customer pays part of their utang from home, and shows that they did. It counts once the shop has the money. */
export function PayUtang({ token, credit, again, onClose, onSent }: PayUtangProps) {
  const { payment_options: ways } = credit.account;
  // Worked out on each render, so the upper limit follows a card that was read again. The amount
  // below only starts from it, and then keeps what the customer typed.
  const left = leftToPay(credit);
  const [amount, setAmount] = useState(writeAmount(left));
  const [method, setMethod] = useState<PaymentMethod>('counter_cash');
  const [reference, setReference] = useState('');
  const [proof, setProof] = useState('');
  const [fault, setFault] = useState('');
  const { working, work } = useWork();
  // Undefined for cash, and therefore also the test for whether a reference and a proof are
  // needed.
  const wallet = method === 'counter_cash' ? undefined : NAMES[method];
  // Reads a detail of the chosen way to pay: with gcash, "notes" looks up gcash_notes. An empty or
  // non-text value becomes undefined, so the form can leave it out.
  const of = (part: string) => {
    const value = ways[`${method}_${part}`];
    return typeof value === 'string' && value ? value : undefined;
  };
  const faultNow = () => {
    const sum = readAmount(amount);
    // Put as a negated condition so that NaN is refused too, since comparing with it is false.
    // With 500 left, 500 passes, while 0 and 500.01 do not.
    if (!(sum > 0 && sum <= left))
      return say('Enter a payment amount no greater than the current utang balance.');
    if (wallet && !(reference.trim() && proof))
      return say('Enter the {wallet} reference and attach the proof screenshot.', { wallet });
    return '';
  };
  const send = () =>
    work('send', async () => {
      const wrong = faultNow();
      // Set even when nothing is wrong, which clears the message of an earlier attempt.
      setFault(wrong);
      if (wrong) return;
      // The same object is sent and later searched for on the card, so both steps speak of the
      // same payment.
      const payment = { amount: readAmount(amount), method, reference, proof };
      try {
        await submitCreditPayment(token, payment);
      } catch (error) {
        // Read again after any failure, as the balance may have changed. But only when no answer
        // came can finding the payment there count as success; a refusal stays a refusal, even if
        // a similar payment is known.
        const card = await again();
        if (!(error instanceof NoAnswer && isKnownPayment(card?.credit, payment))) {
          setFault(say((error as Error).message || 'Payment request was not submitted.'));
          return;
        }
      }
      // Reached when the cloud accepted the payment, or when it turned out to have arrived after
      // all.
      await onSent(
        wallet
          ? say(
              '{wallet} proof submitted. It is pending owner review and your Utang remains due until accepted.',
              { wallet },
            )
          : say(
              'Counter payment request saved. Pay at the branch; your balance updates only after the owner confirms receipt.',
            ),
      );
    });
  const qr = ownPicture(of('qr_image'));
  return (
    <Sheet
      title={say('Pay utang')}
      subtitle={say('Left to pay: {amount}', { amount: formatPeso(left) })}
      onClose={onClose}
    >
      <Field label={say('Amount')} value={amount} inputMode="decimal" onChange={setAmount} />
      <Choices
        title={say('Paid by')}
        options={[
          { key: 'counter_cash', label: say('At the counter') },
          ...(['gcash', 'maya'] as const).flatMap((key) => (ways[key] ? [{ key, label: NAMES[key] }] : [])),
        ]}
        chosen={method}
        onChoose={setMethod}
      />
      {wallet ? (
        <>
          {qr ? <img class="proof" src={qr} alt={say('QR code to pay')} /> : null}
          <p class="center">{[of('account_name'), of('account_number')].filter(Boolean).join(' · ')}</p>
          {of('notes') ? <p class="muted center">{of('notes')}</p> : null}
          <Field label={say('Reference number')} value={reference} onChange={setReference} />
          <label>
            {say('Proof of payment')}
            <input
              class="field"
              type="file"
              accept="image/*"
              onChange={({ currentTarget: { files } }) => {
                // There is no file when the customer cancels the dialog; the proof chosen before
                // then stays.
                const [file] = files ?? [];
                if (file)
                  void proofOf(file).then(setProof, () =>
                    setFault(say('The picture could not be opened. Please try another one.')),
                  );
              }}
            />
          </label>
          {proof ? <img class="proof" src={proof} alt="" /> : null}
        </>
      ) : (
        <p class="muted">
          {say('Tell the shop that you are coming to pay. It counts once they have the money.')}
        </p>
      )}
      <Notice text={fault} bad />
      <Button
        main
        label={say('Send to the shop')}
        busyLabel={say('Sending…')}
        busy={working === 'send'}
        onPress={send}
      />
    </Sheet>
  );
}
