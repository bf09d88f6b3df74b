import type { PaperWidth } from '@/apps/korvel/offline/printing/receiptTemplate';
import type { BluetoothPrinter } from '@/apps/korvel/services/printing/printingStores';
import { encodeProductBarcode } from '@/apps/korvel/services/printing/productBarcode';
import { bitImage } from '@/apps/korvel/services/printing/thermal/bitImage';
import { printBluetoothRaw } from '@/apps/korvel/services/printing/thermal/bluetoothPrinter';
import { joinBytes } from '@/apps/korvel/services/printing/thermal/bytes';
import { encodeEscPosText } from '@/apps/korvel/services/printing/thermal/escPos';
import {
  centerThermalText,
  columnsOf,
  thermalDivider,
} from '@/apps/korvel/services/printing/thermal/thermalText';
import { fillText } from '@/platform/values/filledText';
import { type BarcodeLabelItem, copiesOf, NO_LABELS, sizeLineOf } from './barcodeLabels';

const BAR_HEIGHT = 72;
const RESET = [0x1b, 0x40];
const FEED_AND_CUT = [0x0a, 0x0a, 0x0a, 0x1d, 0x56, 0];

export interface ThermalBarcodeBatch {
  items: readonly BarcodeLabelItem[];
  paper: PaperWidth;
}

/** All labels, or an error: half a batch would have to be sorted out by hand. */
export function buildThermalBarcodeBatch({ items, paper }: ThermalBarcodeBatch): Uint8Array {
  const columns = columnsOf(paper);
  const dots = columns * 12;
  const write = (lines: readonly string[]) => encodeEscPosText(lines.map((line) => `${line}\n`).join(''));
  const centred = (text: string) => centerThermalText(text, columns);
  const divider = thermalDivider(columns);

  const labels = items.flatMap((item) => {
    const { value, productName } = item;
    const size = sizeLineOf(item);
    const modules = encodeProductBarcode(value);
    const scale = Math.max(1, Math.min(2, Math.floor(dots / modules.length)));
    const width = modules.length * scale;
    if (width > dots) {
      throw new Error(
        fillText(
          'Barcode {code} is too long for safe {paper} printing. Use a shorter internal code or 80mm paper.',
          { code: value, paper },
        ),
      );
    }
    const left = Math.floor((dots - width) / 2);
    const isDark = (x: number) => modules[Math.floor((x - left) / scale)] === '1';
    const label = joinBytes([
      write([divider, ...centred(productName), ...(size ? centred(size) : [])]),
      bitImage(dots, BAR_HEIGHT, isDark),
      write(['', ...centred(value), '', divider]),
    ]);
    return Array<Uint8Array>(copiesOf(item)).fill(label);
  });
  return joinBytes([RESET, ...labels, FEED_AND_CUT]);
}

export async function printThermalBarcodeBatch(batch: ThermalBarcodeBatch): Promise<BluetoothPrinter> {
  if (batch.items.length === 0) throw new Error(NO_LABELS);
  return printBluetoothRaw(buildThermalBarcodeBatch(batch));
}
