export interface PairedDevice {
  name: string;
  address: string;
}

/** A line to one printer at a time. Errors carry a `code`. */
export interface ReceiptPrinter {
  pairedDevices(): Promise<PairedDevice[]>;
  connect(address: string): Promise<void>;
  /** Done when the printer has taken the bytes. Without paper it may never take them: closing the line ends the wait. */
  send(bytes: Uint8Array): Promise<void>;
  /** The first byte that comes back, or -1 for none in that time. */
  ask(question: Uint8Array, waitMs: number): Promise<number>;
  close(): Promise<void>;
}
