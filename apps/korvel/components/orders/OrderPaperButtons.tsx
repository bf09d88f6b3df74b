import { useState } from 'react';
import { View } from 'react-native';
import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { getPrinterSettings } from '@/apps/korvel/services/printing/printerSettings';
import { columnsOf } from '@/apps/korvel/services/printing/thermal/thermalText';
import { notify } from '@/platform/device/dialogs';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';

interface OrderPaperButtonsProps {
  branch: BranchScope;
  /** The paper on A4, to be looked at first. */
  document: () => Promise<{ title: string; html: string }>;
  /** Shares the document as a file, as it was made. */
  share: () => Promise<unknown>;
  slip: (columns: number) => Promise<unknown>;
}

/** Prints what a customer is handed of an order: on A4, or on the paper that the branch's printer has. */
export function OrderPaperButtons({ branch, document, share, slip }: OrderPaperButtonsProps) {
  const [shown, setShown] = useState<{ title: string; html: string }>();
  const { action, act } = useAction<'document' | 'slip'>();
  const run = (name: 'document' | 'slip', failure: string, work: () => Promise<unknown>) => () =>
    act(name, () =>
      work().catch((error) => notify(failure, (error instanceof Error && error.message) || 'Try again.')),
    );
  const print = async () => {
    const { receiptWidth } = await getPrinterSettings(branch);
    await slip(columnsOf(receiptWidth));
  };
  return (
    <View style={atoms.row}>
      <KitButton
        tone="secondary"
        compact
        label="Statement (A4)"
        busy={action === 'document'}
        onPress={run('document', 'Document unavailable', async () => setShown(await document()))}
        style={atoms.grow}
      />
      <KitButton
        tone="secondary"
        compact
        label="Print slip"
        busy={action === 'slip'}
        onPress={run('slip', 'Order slip not printed', print)}
        style={atoms.grow}
      />
      {shown ? (
        <HtmlDocumentPreviewModal
          visible
          shareEnabled
          {...shown}
          onShare={share}
          onClose={() => setShown(undefined)}
        />
      ) : null}
    </View>
  );
}
