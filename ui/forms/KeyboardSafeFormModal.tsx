/*
 * Frames a form in a modal layer, with a title bar, an optional pinned part, a scrolling body and
 * a footer, as a full-screen sheet or as a floating card. The width of the window decides between
 * the two. The card's height comes from a wanted height, either given or added up from layout
 * events, which `floatingCardHeight` weighs against the window now and at its tallest since
 * opening. The frame never hides itself: every way out ends in `onClose`, and the caller sets
 * `visible`.
 */
import { type ReactNode, useState } from 'react';
import { Keyboard, type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useWindowRoom } from '@/platform/app/KeyboardRoom';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { NamedArea } from '@/ui/context/NamedArea';
import { X } from '@/ui/icons/lineIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ModalLayer } from '@/ui/ModalLayer';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, shadows, spacing } from '@/ui/tokens';
import { isTyped, type TypedTexts } from '@/ui/typedTexts';
import { FieldScroller } from './FieldScroller';
import { floatingCardHeight, showsFullScreen } from './formModalSizing';
import { keyboardDismissMode } from './keyboardDismissMode';

/**
 * The height when the caller names none, and also the first height of a "content" card, until its
 * fields have been laid out.
 */
const USUAL_HEIGHT = 560;
/** Above and below the fields. */
const AROUND_FIELDS = 2 * spacing.md;

/**
 * The parts whose heights are added to that of the fields.
 */
type FramePart = 'title' | 'pinned' | 'footer';

export interface KeyboardSafeFormModalProps {
  visible: boolean;
  title: string;
  subtitle?: string;
  /**
   * Names the texts that somebody typed, which are shown as they are and not translated.
   */
  asTyped?: TypedTexts;
  /** Asked to close: the caller sets `visible`. */
  onClose: () => void;
  children?: ReactNode;
  /** The form's actions, under the body. */
  footer?: ReactNode;
  /** Stays in place while the body scrolls. */
  pinnedHeader?: ReactNode;
  headerRight?: ReactNode;
  testID?: string;
  /** Never a full-screen sheet, however narrow the window. */
  alwaysFloating?: boolean;
  /**
   * Without scrolling, the children fill the body directly and are not measured, so a "content"
   * card then stays at its usual height.
   */
  scrollEnabled?: boolean;
  /**
   * Like `preferredHeight` and `centered`, it counts only for the floating card.
   */
  maxWidth?: number;
  /** "content": as high as what it holds, which may grow while it is open. */
  preferredHeight?: number | 'content';
  centered?: boolean;
}

export function KeyboardSafeFormModal({
  visible,
  title,
  subtitle,
  asTyped,
  onClose,
  children,
  footer,
  pinnedHeader,
  headerRight,
  testID,
  alwaysFloating = false,
  scrollEnabled = true,
  maxWidth = 720,
  preferredHeight = USUAL_HEIGHT,
  centered = false,
}: KeyboardSafeFormModalProps) {
  const { width, height } = useWindowRoom();
  const insets = useSafeAreaInsets();
  const tallestHeight = useTallestHeight(visible, height);
  const fullScreen = showsFullScreen(width, alwaysFloating);
  const say = useVisibleText();
  // Undefined until the first layout, which tells "not measured yet" apart from a form with no
  // height. This and `parts` live outside the modal layer, so they keep their values over a
  // closing for as long as the component stays mounted.
  const [contentHeight, setContentHeight] = useState<number>();
  const [parts, setParts] = useState<Record<FramePart, number>>({ title: 0, pinned: 0, footer: 0 });
  const measures = preferredHeight === 'content';
  // A failure above the fields, or a second row of actions, would push the last field out of sight.
  const measure = (part: FramePart) =>
    measures
      ? ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
          setParts((current) => {
            // Rounded up, so that a part of 55.4 gets 56 and is not cut off. A part only ever
            // grows: after 90 a report of 70 returns the same object, and React has nothing to
            // draw again. A pinned part that goes away therefore leaves its room behind.
            const height = Math.ceil(layout.height);
            return height > current[part] ? { ...current, [part]: height } : current;
          })
      : undefined;
  // Fields of 300, a title of 56 and a footer of 64 make 420 plus the padding around the fields; a
  // failure of 90 pinned above them makes it 510 plus that padding. The fields are measured inside
  // the scroller's padding, so the 300 kept free below them for the keyboard does not count.
  const wantedHeight = !measures
    ? preferredHeight
    : contentHeight === undefined
      ? USUAL_HEIGHT
      : contentHeight + AROUND_FIELDS + parts.title + parts.pinned + parts.footer;

  // Only the system's back action comes through here. With the keyboard up, the first one puts it
  // away and the next one closes the form. The close button and the backdrop call `onClose` at
  // once.
  function goBack() {
    if (Keyboard.isVisible()) Keyboard.dismiss();
    else onClose();
  }

  // The insets are applied in different places: a sheet reaches the edges of the screen and pads
  // itself, while for a card the stage around it is padded, so the card stays clear of them.
  return (
    <ModalLayer
      visible={visible}
      onClose={onClose}
      onBack={goBack}
      name={title}
      closeName="Close form"
      animated={false}
      fullScreen={fullScreen}
      testID={testID}
      stageStyle={
        fullScreen
          ? styles.sheetStage
          : {
              justifyContent: centered ? 'center' : 'flex-start',
              paddingTop: insets.top + spacing.md,
              paddingBottom: insets.bottom + spacing.md,
            }
      }
      style={
        fullScreen
          ? [styles.sheet, { paddingTop: insets.top, paddingBottom: insets.bottom }]
          : [
              styles.floating,
              {
                maxWidth,
                height: floatingCardHeight({
                  preferredHeight: wantedHeight,
                  windowHeight: height,
                  tallestHeight,
                  insets,
                }),
              },
            ]
      }
    >
      <View onLayout={measure('title')} style={styles.titleBar}>
        <View style={atoms.fill}>
          <AppText
            role="heading"
            translate={!isTyped('title', asTyped)}
            numberOfLines={2}
            style={styles.title}
          >
            {title}
          </AppText>
          {subtitle ? (
            <AppText translate={!isTyped('subtitle', asTyped)} numberOfLines={3} style={styles.subtitle}>
              {subtitle}
            </AppText>
          ) : null}
        </View>
        {headerRight}
        <NamedArea kind="button" name="Close">
          <Tappable
            aria-label={fillText('Close {name}', { name: isTyped('title', asTyped) ? title : say(title) })}
            onPress={onClose}
            hitSlop={6}
            style={styles.close}
            hoveredStyle={atoms.soft}
          >
            <X size={20} color={colors.brandDark} />
          </Tappable>
        </NamedArea>
      </View>
      {pinnedHeader ? (
        <View onLayout={measure('pinned')} style={styles.pinned}>
          {pinnedHeader}
        </View>
      ) : null}
      {scrollEnabled ? (
        <FieldScroller
          style={atoms.grow}
          contentContainerStyle={styles.scrolled}
          keyboardShouldPersistTaps="handled"
          keyboardDismissMode={keyboardDismissMode}
          showsVerticalScrollIndicator
          nestedScrollEnabled
          removeClippedSubviews={false}
        >
          {measures ? (
            <View
              style={styles.measured}
              // A form that shrank under somebody's finger would put another button there.
              onLayout={({ nativeEvent: { layout } }) =>
                setContentHeight((highest = 0) => Math.max(highest, Math.ceil(layout.height)))
              }
            >
              {children}
            </View>
          ) : (
            children
          )}
        </FieldScroller>
      ) : (
        <View style={atoms.grow}>{children}</View>
      )}
      {footer ? (
        <View onLayout={measure('footer')} style={styles.footer}>
          {footer}
        </View>
      ) : null}
    </ModalLayer>
  );
}

/** The greatest window height since the frame opened: the window without the soft keyboard. */
function useTallestHeight(visible: boolean, windowHeight: number): number {
  // `wasVisible` is the value of the render before, by which an opening is recognised.
  const [seen, setSeen] = useState({ wasVisible: false, tallestHeight: windowHeight });
  const justOpened = visible && !seen.wasVisible;
  // Opened at 800, the height stays 800 when the keyboard leaves 500, and becomes 900 if the
  // window grows to that. A new opening starts from the height at that moment, even if it is
  // smaller. While the frame is closed, changes of the window are ignored.
  const tallestHeight =
    justOpened || (visible && windowHeight > seen.tallestHeight) ? windowHeight : seen.tallestHeight;
  // Setting state while rendering makes React render again at once, before anything is drawn with
  // the old height. The condition is needed to end this: in the next pass both values match what
  // was stored.
  if (tallestHeight !== seen.tallestHeight || visible !== seen.wasVisible) {
    setSeen({ wasVisible: visible, tallestHeight });
  }
  return tallestHeight;
}

/**
 * `measured` repeats the gap of `scrolled`, because the wrapper is then the scroller's only child
 * and the fields would otherwise touch. `overflow: 'hidden'` on the card cuts the footer and title
 * bar to its round corners.
 */
const styles = StyleSheet.create({
  sheetStage: { backgroundColor: colors.surface, paddingVertical: 0, alignItems: 'stretch' },
  sheet: { flex: 1, backgroundColor: colors.surface },
  floating: {
    width: '100%',
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
    overflow: 'hidden',
    ...shadows.card,
  },
  titleBar: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.sm,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  title: { color: colors.text, fontSize: 16, lineHeight: 21, fontWeight: fontWeight.bold },
  subtitle: { color: colors.textMuted, fontSize: 12, lineHeight: 16, fontWeight: fontWeight.medium },
  close: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.pill,
    backgroundColor: colors.accentSofter,
  },
  pinned: { paddingHorizontal: spacing.md, paddingTop: spacing.md, zIndex: 1 },
  // The last field can be scrolled up into what the keyboard leaves free.
  scrolled: { paddingHorizontal: spacing.md, paddingTop: spacing.md, paddingBottom: 300, gap: spacing.sm },
  measured: { gap: spacing.sm },
  footer: {
    minHeight: 58,
    gap: spacing.sm,
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    paddingVertical: spacing.sm,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
    zIndex: 1,
  },
});
