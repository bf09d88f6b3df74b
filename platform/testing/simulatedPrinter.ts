import type { PairedDevice, ReceiptPrinter } from '@/platform/device/receiptPrinter.types';
import { drawPaper, readPaper } from './receiptPaper';

const failure = (code: string) => Object.assign(new Error(code), { code });

/** A receipt printer that keeps what it prints, and fails as real ones do. */
export class SimulatedPrinter implements ReceiptPrinter {
  isOn = true;
  hasPaper = true;
  /** Cheap ones say nothing about their paper. */
  answers = true;
  /** The printer goes off once it has taken so many more bytes. */
  bytesUntilOff = Number.POSITIVE_INFINITY;
  connections = 0;
  private connected: string | null = null;
  private taken: number[] = [];
  private waiting: (() => void) | null = null;

  constructor(
    private readonly devices: readonly PairedDevice[] = [{ name: 'Counter', address: 'AA:BB:CC:00:11:22' }],
  ) {}

  /** What stands on its paper by now. */
  paper = (columns = 32): string => readPaper(Uint8Array.from(this.taken), columns);

  /** The same as a picture, in SVG. */
  draw = (columns = 32): string => drawPaper(Uint8Array.from(this.taken), columns);

  tearOff(): Uint8Array {
    const bytes = Uint8Array.from(this.taken);
    this.taken = [];
    return bytes;
  }

  pairedDevices = async (): Promise<PairedDevice[]> => [...this.devices];

  async connect(address: string): Promise<void> {
    await this.close();
    if (!this.isOn) throw failure('ERR_PRINTER_UNREACHABLE');
    this.connected = address;
    this.connections += 1;
  }

  async send(bytes: Uint8Array): Promise<void> {
    if (!this.connected || !this.isOn) throw failure('ERR_PRINTER_LOST');
    const isAtOnce = bytes[0] === 0x10;
    if (!this.hasPaper && !isAtOnce) {
      await new Promise<void>((resolve) => {
        this.waiting = resolve;
      });
      throw failure('ERR_PRINTER_LOST');
    }
    const fits = bytes.slice(0, this.bytesUntilOff);
    this.taken.push(...fits);
    this.bytesUntilOff -= fits.length;
    if (fits.length === bytes.length) return;
    this.isOn = false;
    throw failure('ERR_PRINTER_LOST');
  }

  async ask(_question: Uint8Array, _waitMs: number): Promise<number> {
    if (!this.connected) throw failure('ERR_PRINTER_LOST');
    if (!this.answers || !this.isOn) return -1;
    return this.hasPaper ? 0x12 : 0x72;
  }

  async close(): Promise<void> {
    this.connected = null;
    this.waiting?.();
    this.waiting = null;
  }
}
