import { useState } from 'react';
import type { PlenboQuotation } from '@/apps/korvel/offline/orders/quotations/quotation';
import { plenboLifecycleRepository } from '@/apps/korvel/services/quotations/plenboLifecycleRepository';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { Panel } from './Panel';
import type { PanelProps } from './panelProps';

interface RevisionPanelProps extends PanelProps {
  onStartRevision: (draft: PlenboQuotation) => void;
}

export function RevisionPanel({ lifecycle, busy, run, onStartRevision }: RevisionPanelProps) {
  const [reason, setReason] = useState('');
  return (
    <Panel title="Change it: start a revision" startsOpen={false}>
      <TextField
        label="Why it changes"
        placeholder="A longer hose, another price"
        value={reason}
        onChangeText={setReason}
      />
      <KitButton
        label="Start revision"
        busy={busy === 'revise'}
        disabled={busy !== null}
        onPress={() =>
          run('revise', async () => {
            onStartRevision(await plenboLifecycleRepository.beginRevision(lifecycle.draft, reason));
            return [];
          })
        }
      />
    </Panel>
  );
}

export function CancelPanel({ lifecycle, busy, run, onDraftChange }: PanelProps) {
  const [reason, setReason] = useState('');
  return (
    <Panel title="Cancel quotation" startsOpen={false}>
      <AppText muted>Its number is given to no other quotation.</AppText>
      <TextField label="Reason" value={reason} onChangeText={setReason} />
      <KitButton
        tone="danger"
        label="Cancel this quotation"
        busy={busy === 'cancel'}
        disabled={busy !== null}
        onPress={() =>
          run('cancel', async () => {
            const { draft, message } = await plenboLifecycleRepository.cancel(lifecycle.draft, reason);
            onDraftChange(draft);
            return [message];
          })
        }
      />
    </Panel>
  );
}
