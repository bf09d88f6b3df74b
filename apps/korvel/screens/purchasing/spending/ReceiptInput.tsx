import { Image, StyleSheet, View } from 'react-native';
import { PictureButtons } from '@/apps/korvel/components/forms/PictureButtons';
import { usePicture } from '@/apps/korvel/components/forms/usePicture';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { fieldLook } from '@/ui/forms/fieldLook';
import { KitButton } from '@/ui/kit/KitButton';
import { radii } from '@/ui/tokens';

/** A picture of the paper that proves an expense. */
export function ReceiptInput({ uri, onChange }: { uri: string; onChange: (uri: string) => void }) {
  const { busy, take } = usePicture('document', onChange);
  return (
    <View style={atoms.gapXs}>
      <AppText style={fieldLook.label}>Picture of the receipt (optional)</AppText>
      <View style={atoms.lineMd}>
        {uri ? <Image source={{ uri }} resizeMode="cover" aria-hidden style={styles.picture} /> : null}
        <PictureButtons onTake={take} busy={busy}>
          {uri ? <KitButton compact tone="quiet" label="Remove" onPress={() => onChange('')} /> : null}
        </PictureButtons>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({ picture: { width: 56, height: 72, borderRadius: radii.sm } });
