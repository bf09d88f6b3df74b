import { Image, StyleSheet, View } from 'react-native';
import { ownPicture } from '@/platform/cloud/ownPicture';
import { notify } from '@/platform/device/dialogs';
import { pickImage, transformImage } from '@/platform/paper/images';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

/** Sharp enough for any phone's camera, and small enough to be kept with the settings. */
const QR_WIDTH = 480;

/** The code by which a shop is paid. What is kept is the picture itself: others show what the owner's phone has picked. */
export function QrPicture({ uri, onChange }: { uri: string; onChange: (uri: string) => void }) {
  const { action, act } = useAction<'pick'>();
  const say = useVisibleText();
  const pick = () =>
    act('pick', async () => {
      try {
        const picked = await pickImage();
        if (picked.status !== 'picked') return;
        const { uri: source, width } = picked.image;
        const resize = { width: Math.min(width || QR_WIDTH, QR_WIDTH) };
        onChange((await transformImage(source, { resize, format: 'png', embed: true })).uri);
      } catch {
        await notify('Upload failed', 'The picture could not be opened. Please try another one.');
      }
    });
  return (
    <View style={styles.frame}>
      {ownPicture(uri) ? (
        <Image source={{ uri }} aria-label={say('QR code to pay')} resizeMode="contain" style={styles.code} />
      ) : null}
      <View style={atoms.lineMd}>
        <KitButton
          label={uri ? 'Replace the QR code' : 'Upload QR code image'}
          tone="secondary"
          compact
          busy={action !== null}
          onPress={pick}
        />
        {uri ? <KitButton label="Remove" tone="quiet" compact onPress={() => onChange('')} /> : null}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  frame: {
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.lg,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: colors.borderStrong,
  },
  code: { width: 200, height: 200 },
});
