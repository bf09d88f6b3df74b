import { useState } from 'react';
import { PaymentSelectorShell } from '@/apps/korvel/components/pos/checkout/PaymentSelectorShell';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { VOID_REASONS } from '@/apps/korvel/components/pos/completion/VoidSaleForm';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';

interface ReasonPanelProps {
  title: string;
  subtitle?: string;
  confirmLabel: string;
  onConfirm: (reason: string) => Promise<unknown>;
  onClose: () => void;
}

/** Nothing is given up without saying why. */
export function ReasonPanel({ title, subtitle, confirmLabel, onConfirm, onClose }: ReasonPanelProps) {
  const say = useVisibleText();
  const [reason, setReason] = useState('');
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
          onPress={() => onConfirm(reason)}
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
    </PanelFrame>
  );
}
