import { StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ModalLayer, type ModalLayerProps } from './ModalLayer';
import { colors } from './tokens';

export type PageLayerProps = Omit<ModalLayerProps, 'fullScreen' | 'stageStyle' | 'dimmed'>;

/** A page over the page, clear of the phone's own bars and of its camera. */
export function PageLayer({ style, ...layer }: PageLayerProps) {
  const { top, right, bottom, left } = useSafeAreaInsets();
  return (
    <ModalLayer
      fullScreen
      {...layer}
      stageStyle={styles.stage}
      style={[
        styles.page,
        { paddingTop: top, paddingRight: right, paddingBottom: bottom, paddingLeft: left },
        style,
      ]}
    />
  );
}

const styles = StyleSheet.create({
  stage: { padding: 0 },
  page: { flex: 1, width: '100%', backgroundColor: colors.surface },
});
