import type {
  PaperWidth,
  ReceiptFields,
  ReceiptLayout,
} from '@/apps/korvel/offline/printing/receiptTemplate';
import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';
import { logoOf } from '@/apps/korvel/services/printing/bluetoothReceipt';
import { buildBluetoothReceiptText } from '@/apps/korvel/services/printing/receiptText';
import { sampleReceipt } from '@/apps/korvel/services/printing/sampleReceipt';
import { useKorvelLanguage } from '@/ui/language/languageSetting';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ThermalPaper } from './ThermalPaper';

export interface ReceiptLivePreviewProps {
  paperSize: PaperWidth;
  profile: BusinessProfile;
  fields?: ReceiptFields;
  /** Absent: nobody has arranged the receipt. */
  layout?: ReceiptLayout;
  height?: number;
}

/** A receipt as these settings print it, by the code that prints it. */
export function ReceiptLivePreview({ paperSize, profile, fields, layout, height }: ReceiptLivePreviewProps) {
  const say = useVisibleText();
  // Papers speak the language of the screen.
  useKorvelLanguage();
  const text = buildBluetoothReceiptText(sampleReceipt(profile), paperSize, profile, fields, layout);
  return (
    <ThermalPaper
      text={text}
      paper={paperSize}
      logoUrl={logoOf(profile, fields)}
      height={height}
      name={say('Receipt preview')}
    />
  );
}
