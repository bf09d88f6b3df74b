import { useState } from 'react';
import { PaymentSelectorShell } from '@/apps/korvel/components/pos/checkout/PaymentSelectorShell';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { VOID_REASONS } from '@/apps/korvel/components/pos/completion/VoidSaleForm';
import { CheckRow } from '@/ui/forms/CheckRow';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';

interface ReasonPanelProps {
  title: string;
  subtitle?: string;
  confirmLabel: string;
  /** What else may be said of it, as a tick. */
  option?: string;
  onConfirm: (reason: string, isTicked: boolean) => Promise<unknown>;
  onClose: () => void;
}

/** Nothing is given up without saying why. */
export function ReasonPanel({ title, subtitle, confirmLabel, option, onConfirm, onClose }: ReasonPanelProps) {
  const say = useVisibleText();
  const [reason, setReason] = useState('');
  const [isTicked, setTicked] = useState(false);
  return (
    <PanelFrame
      title={title}
      subtitle={subtitle}
      onClose={onClose}
      footer={
        <KitButton
          tone="danger"
          label={confirmLabel}
          disabled={!reason.trim()}
          onPress={() => onConfirm(reason, isTicked)}
        />
      }
    >
      <PaymentSelectorShell
        methods={VOID_REASONS.map((each) => ({ id: each, label: each }))}
        selected={reason}
        onSelect={setReason}
      />
      <TextField
        multiline
        aria-label="Void reason"
        placeholder="Or type a custom reason…"
        value={say(reason)}
        onChangeText={setReason}
      />
      {option ? <CheckRow label={option} checked={isTicked} onChange={setTicked} /> : null}
    </PanelFrame>
  );
}
