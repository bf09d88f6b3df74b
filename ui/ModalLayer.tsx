import { type ReactNode, useContext, useEffect, useEffectEvent, useRef, useState } from 'react';
import { Modal, Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { KeyboardRoom } from '@/platform/app/KeyboardRoom';
import { useLayerStep } from '@/platform/page/backSteps';
import { FocusBack, keepsCoveredLayers } from '@/platform/page/FocusBack';
import { ScannerEar } from '@/platform/scanning/ScannerEar';
import { LayerSteps } from './context/layerSteps';
import { ScreenShownContext } from './context/screenShown';
import { SpotlightContext } from './context/spotlight';
import { innerFocusRing, noFocusRing } from './focusRing';
import { useVisibleText } from './language/useVisibleText';
import { isLateTap, useNewUnderFinger } from './lateTap';

export interface ModalLayerProps {
  visible: boolean;
  /** Asked for by a tap outside, the system back action or Escape. */
  onClose: () => void;
  /** The system back action and Escape, where they do something else. */
  onBack?: () => void;
  /** What a screen reader calls the layer. */
  name: string;
  /** What a screen reader calls the area outside the card. */
  closeName: string;
  children: ReactNode;
  /** The style of the card, which places itself on the layer. */
  style?: StyleProp<ViewStyle>;
  /** The style of the layer under the card. */
  stageStyle?: StyleProp<ViewStyle>;
  /** Menus beside their trigger leave the screen as bright as it was. */
  dimmed?: boolean;
  animated?: boolean;
  /** A page of its own: opaque, with nothing outside the card to tap. */
  fullScreen?: boolean;
  testID?: string;
}

/**
 * Steps back in a card of several steps: the system back action and Escape go one step back, as its own
 * button does.
 */
export function useStepBack(goBack?: () => void): void {
  const takeStep = useContext(LayerSteps);
  const isStep = goBack !== undefined;
  const back = useEffectEvent(() => goBack?.());
  useEffect(() => (isStep ? takeStep?.(() => back()) : undefined), [isStep, takeStep]);
}

/** Whether this lies on a card over the page: Back closes the card, and not the page. */
export const useIsOnLayer = (): boolean => useContext(LayerSteps) !== undefined;

/** A card over the whole window. Whoever follows a link on it sees that page, and the card again after Back. */
export function ModalLayer({
  visible: isOpen,
  onClose,
  onBack = onClose,
  name,
  closeName,
  children,
  style,
  stageStyle,
  dimmed = true,
  animated = true,
  fullScreen = false,
  testID,
}: ModalLayerProps) {
  const say = useVisibleText();
  const Spotlight = useContext(SpotlightContext);
  const isCovered = !useContext(ScreenShownContext);
  const visible = isOpen && (keepsCoveredLayers || !isCovered);
  const card = useRef<View>(null);
  const step = useRef<() => void>(undefined);
  const [takeStep] = useState(() => (goBack: () => void) => {
    step.current = goBack;
    return () => {
      if (step.current === goBack) step.current = undefined;
    };
  });
  const goBack = () => (step.current ?? onBack)();
  useLayerStep(isOpen, goBack, isCovered);
  useNewUnderFinger(visible && !isCovered);
  // A browser stacks layers in the order in which they were made: one that was there before has to be made anew, or it
  // opens under what has been opened since.
  const [opened, setOpened] = useState({ visible, times: Number(visible) });
  if (visible !== opened.visible) setOpened({ visible, times: opened.times + Number(visible) });
  // A screen has a dozen layers, and few of them are ever opened.
  if (opened.times === 0) return null;
  return (
    <Modal
      key={opened.times}
      visible={visible}
      transparent={!fullScreen}
      animationType={animated ? 'fade' : 'none'}
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={isCovered ? undefined : goBack}
      aria-label={say(name)}
    >
      <KeyboardRoom>
        <View style={[styles.stage, stageStyle]}>
          {/* Takes the focus when the layer opens, so that no field inside calls up a keyboard. */}
          <View ref={card} tabIndex={-1} style={[styles.card, noFocusRing, style]} testID={testID}>
            <FocusBack isOpen={visible} isCovered={isCovered} />
            <ScannerEar />
            <LayerSteps value={takeStep}>{children}</LayerSteps>
          </View>
          {fullScreen ? null : (
            <Pressable
              role="button"
              aria-label={say(closeName)}
              onPress={(event) => {
                if (!isLateTap(event)) onClose();
              }}
              style={[styles.backdrop, innerFocusRing, dimmed && styles.dimmed]}
            />
          )}
          {Spotlight && visible && !isCovered ? (
            <LayerSteps value={takeStep}>
              <Spotlight layer={card} />
            </LayerSteps>
          ) : null}
        </View>
      </KeyboardRoom>
    </Modal>
  );
}

const styles = StyleSheet.create({
  stage: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 16 },
  card: { zIndex: 1 },
  // Last in reading order, though it lies under the card.
  backdrop: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, zIndex: 0 },
  dimmed: { backgroundColor: 'rgba(9, 26, 24, 0.46)' },
});
