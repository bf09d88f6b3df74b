import { useState } from 'react';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { PaymentSelectorShell } from '@/apps/korvel/components/pos/checkout/PaymentSelectorShell';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { VOID_REASONS } from '@/apps/korvel/components/pos/completion/VoidReason';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';

interface ReasonPanelProps {
  title: string;
  /** Something else that may be said of it, as a tick. */
  option?: string;
  /** Does what the reason was asked for. */
  onGiven: (reason: string, isTicked: boolean) => Promise<unknown>;
  onClose: () => void;
}

/** Nothing is given up without saying why. The usual reasons do it at once: whoever asked for this has decided. */
export function ReasonPanel({ title, option, onGiven, onClose }: ReasonPanelProps) {
  const [typed, setTyped] = useState('');
  const [isTicked, setTicked] = useState(false);
  const { action, act } = useAction<'give'>(sayFailure('Order not updated'));
  const give = (reason: string) => act('give', () => onGiven(reason, isTicked));
  return (
    <PanelFrame
      title={title}
      subtitle="Choose why: that cancels it."
      onClose={onClose}
      footer={
        typed.trim() ? (
          <KitButton
            tone="danger"
            label="Cancel it"
            busy={action !== null}
            onPress={() => give(typed.trim())}
          />
        ) : null
      }
    >
      {/* Said before the reason, which ends it. */}
      {option ? <CheckRow label={option} checked={isTicked} onChange={setTicked} /> : null}
      <PaymentSelectorShell
        methods={VOID_REASONS.map((each) => ({ id: each, label: each }))}
        selected=""
        disabledMethods={action ? VOID_REASONS : undefined}
        onSelect={give}
      />
      <TextField
        multiline
        aria-label="Void reason"
        placeholder="Or type a custom reason…"
        value={typed}
        onChangeText={setTyped}
      />
    </PanelFrame>
  );
}
