import TabletSmartphone from 'lucide-react-native/icons/tablet-smartphone';
import { lazy, Suspense, useState } from 'react';
import { StyleSheet } from 'react-native';
import { AppText } from '@/ui/AppText';
import { Tappable } from '@/ui/Tappable';
import { fontWeight, radii, spacing } from '@/ui/tokens';

// Home and the list of the staff open without it.
export const LazyConnectDevice = lazy(async () => ({
  default: (await import('./ConnectDeviceModal')).ConnectDeviceModal,
}));

/** Stands in a header, in the header's colour. */
export function ConnectDeviceButton({ ink }: { ink: string }) {
  const [isOpen, setOpen] = useState(false);
  /** Closed, it still waits for the device that has its code. */
  const [wasOpened, setOpened] = useState(false);
  if (isOpen && !wasOpened) setOpened(true);
  return (
    <>
      <Tappable
        aria-label="Connect a device"
        onPress={() => setOpen(true)}
        style={[styles.button, { borderColor: ink }]}
      >
        <TabletSmartphone size={22} color={ink} />
        <AppText style={[styles.words, { color: ink }]}>Connect Device</AppText>
      </Tappable>
      {wasOpened ? (
        <Suspense>
          <LazyConnectDevice visible={isOpen} onClose={() => setOpen(false)} />
        </Suspense>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  button: {
    height: 44,
    paddingHorizontal: spacing.lg,
    borderWidth: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.sm,
    borderRadius: radii.pill,
  },
  words: { fontWeight: fontWeight.bold },
});
