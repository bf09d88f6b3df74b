import { useState } from 'react';
import { readsCodes } from '@/platform/scanning/readsCodes';
import { KitButton, type KitButtonProps } from '@/ui/kit/KitButton';
import { CodeScannerModal, type CodeScannerModalProps } from './CodeScannerModal';

export interface ScanButtonProps extends Omit<KitButtonProps, 'label' | 'onPress'> {
  label?: string;
  onCode: (code: string) => void;
  /** The texts around the camera's picture. */
  scanner?: Pick<CodeScannerModalProps, 'title' | 'subtitle' | 'hint'>;
}

/** Reads a code with the camera. Nothing where the device can't. */
export function ScanButton({ label = 'Scan', onCode, scanner, ...button }: ScanButtonProps) {
  const [isOpen, setOpen] = useState(false);
  if (!readsCodes()) return null;
  return (
    <>
      <KitButton {...button} label={label} onPress={() => setOpen(true)} />
      {isOpen ? (
        <CodeScannerModal
          {...scanner}
          onClose={() => setOpen(false)}
          onCode={(code) => {
            setOpen(false);
            onCode(code);
          }}
        />
      ) : null}
    </>
  );
}
