import { CameraView, useCameraPermissions } from 'expo-camera';
import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { appState } from '@/platform/app/appState';

// The kinds of codes that stand on goods, labels and cards.
const barcodeTypes = ['ean13', 'ean8', 'upc_a', 'upc_e', 'code128', 'code39', 'itf14', 'qr'] as const;

export interface CodeCameraProps {
  /** Called with each sight of a code: many times a second while one is held in front of the camera. */
  onCode: (code: string) => void;
  onFailure: () => void;
  /** Shows what stands in place of the picture when the person, or the device's settings, refuse the camera. */
  refused: (ask?: () => void) => ReactNode;
  /** Lies on the picture. */
  children?: ReactNode;
}

/** The back camera's picture, and the codes in it. */
export default function CodeCamera({ onCode, onFailure, refused, children }: CodeCameraProps) {
  const [permission, ask, look] = useCameraPermissions();
  const [isAsked, setAsked] = useState(false);
  const isUnasked = permission !== null && !permission.granted && permission.canAskAgain && !isAsked;
  useEffect(() => {
    if (isUnasked) void ask().finally(() => setAsked(true));
  }, [isUnasked, ask]);
  const isRefused = permission?.granted === false;
  // Whoever comes back from the device's settings has allowed it there. Some browsers can't tell what was allowed: a picture that
  // is there stays.
  useEffect(
    () =>
      isRefused
        ? appState.subscribe((phase) => phase === 'active' && void look().catch(() => undefined))
        : undefined,
    [isRefused, look],
  );
  if (!permission || isUnasked) return null;
  if (!permission.granted) return refused(permission.canAskAgain ? () => void ask() : undefined);
  return (
    <>
      <CameraView
        facing="back"
        barcodeScannerSettings={{ barcodeTypes: [...barcodeTypes] }}
        onBarcodeScanned={({ data }) => onCode(data)}
        onMountError={onFailure}
        style={StyleSheet.absoluteFill}
      />
      {children}
    </>
  );
}
