import { CameraView, useCameraPermissions } from 'expo-camera';
import { type ReactNode, useEffect } from 'react';
import { StyleSheet } from 'react-native';

// The kinds of codes that stand on goods, labels and cards.
const barcodeTypes = ['ean13', 'ean8', 'upc_a', 'upc_e', 'code128', 'code39', 'itf14', 'qr'] as const;

export interface CodeCameraProps {
  /** Called with each sight of a code: many times a second while one is held in front of the camera. */
  onCode: (code: string) => void;
  onFailure: () => void;
  /** Shown in place of the picture when the person, or the device's settings, refuse the camera. */
  refused: ReactNode;
  /** Lies on the picture. */
  children?: ReactNode;
}

/** The back camera's picture, and the codes in it. */
export default function CodeCamera({ onCode, onFailure, refused, children }: CodeCameraProps) {
  const [permission, ask] = useCameraPermissions();
  const isUnasked = permission !== null && !permission.granted && permission.canAskAgain;
  useEffect(() => {
    if (isUnasked) void ask();
  }, [isUnasked, ask]);
  if (!permission || isUnasked) return null;
  if (!permission.granted) return refused;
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
