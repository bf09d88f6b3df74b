/*
 * Lays out the controls at the end of a screen header and decides whether they stand side by side
 * or fold behind one button. Extra content and the sync pill come first in either case. After
 * them, a compact header that has a learn module gets a menu with its own open state, and any
 * other header gets the plain buttons. Both forms draw the same three-dot button, but in the
 * folded form it toggles the menu, and in the inline form it runs the screen's own action at once.
 */
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { LearnButton } from '@/apps/korvel/components/learning/LearnButton';
import { KorvelSyncStatusPill } from '@/apps/korvel/components/settings/KorvelSyncStatusPill';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { NamedArea } from '@/ui/context/NamedArea';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ModalLayer } from '@/ui/ModalLayer';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, shadows, spacing } from '@/ui/tokens';
import type { HeaderLook } from './headerAccent';

export interface HeaderBadgesProps {
  title: string;
  headerExtra?: ReactNode;
  learnModuleId?: string;
  onHeaderMore?: () => void;
  look: HeaderLook;
  /** Folds what would leave no room for the title into one menu. */
  compact: boolean;
}

/** The menu must be gone before the screen opens something of its own. */
const afterMenuMs = 40;

/**
 * Folding needs both a narrow header and a learn module. Without the module at most the three-dot
 * button is left, so a menu would save no room: a compact header with just `onHeaderMore` calls it
 * directly on the first press.
 */
export function HeaderBadges({ compact, headerExtra, ...props }: HeaderBadgesProps) {
  return (
    <>
      {headerExtra}
      <KorvelSyncStatusPill
        compact={compact}
        isQuiet={compact}
        variant={props.look.accent ? 'onAccent' : 'default'}
      />
      {compact && props.learnModuleId ? <FoldedBadges {...props} /> : <InlineBadges {...props} />}
    </>
  );
}

/**
 * What both forms take. `compact` and `headerExtra` are used up by HeaderBadges before it chooses
 * between them.
 */
type Badges = Omit<HeaderBadgesProps, 'compact' | 'headerExtra'>;

/**
 * The glyph is kept out of translation and takes the header's ink, so it stays readable on a
 * coloured band. What it does is told by `name`, which each caller supplies.
 */
function MoreButton({ name, ink, onPress }: { name: string; ink: string; onPress: () => void }) {
  return (
    <NamedArea kind="button" name="More">
      <Tappable aria-label={name} onPress={onPress} style={styles.more}>
        <AppText translate={false} style={[styles.dots, { color: ink }]}>
          ⋮
        </AppText>
      </Tappable>
    </NamedArea>
  );
}

/**
 * Each button appears only when its prop is given; with neither, nothing is drawn. The title is
 * translated before it is filled into the label.
 */
function InlineBadges({ title, learnModuleId, onHeaderMore, look }: Badges) {
  const say = useVisibleText();
  return (
    <>
      {learnModuleId ? <LearnButton moduleId={learnModuleId} /> : null}
      {onHeaderMore ? (
        <MoreButton
          name={fillText('Open {title} actions', { title: say(title) })}
          ink={look.ink}
          onPress={onHeaderMore}
        />
      ) : null}
    </>
  );
}

/**
 * Holds the menu's open state. Both entries close the menu themselves: the action before its
 * delayed call, the learn button through `onOpen`.
 */
function FoldedBadges({ title, learnModuleId, onHeaderMore, look }: Badges) {
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  const say = useVisibleText();
  return (
    <>
      <MoreButton name="More header actions" ink={look.ink} onPress={() => setOpen(!open)} />
      <ModalLayer
        visible={open}
        onClose={close}
        name="Header menu"
        closeName="Close header menu"
        dimmed={false}
        stageStyle={styles.menuStage}
        style={styles.menu}
      >
        {onHeaderMore ? (
          <Tappable
            aria-label={fillText('Open {title} actions', { title: say(title) })}
            onPress={() => {
              // Closing comes first and the call follows 40 ms later, so that a dialog or sheet
              // opened by `onHeaderMore` doesn't meet this layer still on screen.
              close();
              setTimeout(onHeaderMore, afterMenuMs);
            }}
            hoveredStyle={atoms.softer}
            style={styles.action}
          >
            <View style={styles.actionText}>
              <AppText style={styles.actionLabel}>
                {fillText('{title} actions', { title: say(title) })}
              </AppText>
            </View>
          </Tappable>
        ) : null}
        {learnModuleId ? <LearnButton moduleId={learnModuleId} onOpen={close} /> : null}
      </ModalLayer>
    </>
  );
}

/**
 * `menuStage` places the menu at the top right, 60 below the upper edge, so it hangs under the
 * button that opened it.
 */
const styles = StyleSheet.create({
  more: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: radii.md },
  dots: { fontSize: 22, lineHeight: 26, fontWeight: fontWeight.bold },
  menuStage: {
    alignItems: 'flex-end',
    justifyContent: 'flex-start',
    paddingTop: 60,
    paddingRight: spacing.sm,
  },
  menu: {
    minWidth: 210,
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.lg,
    backgroundColor: colors.surface,
    ...shadows.drawer,
  },
  action: { minHeight: 44, justifyContent: 'center', paddingHorizontal: spacing.md, borderRadius: radii.md },
  actionText: { flexDirection: 'row', alignItems: 'center' },
  actionLabel: { color: colors.text, fontSize: fontSize.bodyLarge, fontWeight: fontWeight.semibold },
});
