/*
 * Composes the frame around a screen from the route, role, window width and menu state. The menu
 * hook's answer steers most of it: which form the sidebar takes, whether header, banners and
 * bottom bar appear, and who leaves room for the status bar. Navigation from sidebar, drawer and
 * bottom bar runs through one `navigateTo`, and the same `closeMenus` serves navigation, drawer
 * and floating menu. The screen itself is rendered in ShellBody, inside contexts that give it the
 * menu opener and the top inset left for it.
 */
import type { ReactNode } from 'react';
import { useState } from 'react';
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ViewTransitionFade } from '@/apps/korvel/components/employees/ViewTransitionFade';
import { useKorvelAccess } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { KorvelSyncStatusPill } from '@/apps/korvel/components/settings/KorvelSyncStatusPill';
import { ShellBanners } from '@/apps/korvel/components/shell/banners/ShellBanners';
import { ShellDrawer } from '@/apps/korvel/components/shell/menu/ShellDrawer';
import { ShellSidebar } from '@/apps/korvel/components/shell/menu/ShellSidebar';
import { SwipeHint } from '@/apps/korvel/components/shell/menu/SwipeHint';
import { useEdgeSwipe } from '@/apps/korvel/components/shell/menu/useEdgeSwipe';
import { useShellMenu } from '@/apps/korvel/components/shell/menu/useShellMenu';
import { useKeyboardShown } from '@/apps/korvel/components/shell/useKeyboardShown';
import { useScreenPath, useScreenRoute } from '@/apps/korvel/components/shell/useScreenPath';
import { SupportHeaderButton } from '@/apps/korvel/components/support/SupportHeaderButton';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { useBranchName } from '@/apps/korvel/components/workspace/useBranchName';
import { getBottomBarItems, ORDER_TAKING_ITEMS } from '@/apps/korvel/services/navigation/bottomBar';
import { pageName } from '@/apps/korvel/services/navigation/pageNames';
import { FocusTrap } from '@/platform/page/FocusTrap';
import { fillText } from '@/platform/values/filledText';
import { atoms } from '@/ui/atoms';
import { KorvelDenseLayoutContext } from '@/ui/context/denseLayout';
import { useGuidedWalkthrough } from '@/ui/context/guidedWalkthrough';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { shadows, sizing } from '@/ui/tokens';
import { HeaderBadges } from './HeaderBadges';
import { getHeaderLook } from './headerAccent';
import { PricingToast } from './PricingToast';
import { ShellBody } from './ShellBody';
import { bottomBarHeight, ShellBottomBar } from './ShellBottomBar';
import { ShellHeader } from './ShellHeader';
import { KorvelShellActionsContext } from './shellActions';
import { ShellTopInsetContext } from './shellTopInset';
import { useDisplayBackground } from './useDisplayBackground';
import { useShellNavigation } from './useShellNavigation';
import { useWorkspaceSwitch } from './useWorkspaceSwitch';
import { WorkspaceBackground } from './WorkspaceBackground';

/**
 * What a screen may ask of its frame. The menu state can overrule the header wishes: a bare shell
 * hides a wanted header, and the kitchen display shows one that wasn't wanted.
 */
export interface KorvelShellProps {
  /** Stands in place of the page's name. */
  title?: string;
  /**
   * Goes to the header alone, so it is unseen where no header is drawn. In a compact header it
   * gives way to the branch name.
   */
  subtitle?: string;
  /** Whose figures the page shows, where that isn't the branch of this device. Null: of the whole business. */
  branchName?: string | null;
  /** The content fills the space below the header and scrolls itself. */
  fillHeight?: boolean;
  /** Shown unless false; on a filling screen only when true. */
  showHeader?: boolean;
  /** A filling screen without header then draws its own way back. */
  hideFillBack?: boolean;
  /** Shows the Learn button for this module. */
  learnModuleId?: string;
  /** First among the header's badges. */
  headerExtra?: ReactNode;
  /** The screen's own actions, offered in the header at every width. */
  onHeaderMore?: () => void;
  /** A till, or a board that others look at: the menu beside it starts as a rail. On all other screens it keeps its width. */
  preferCompactSidebar?: boolean;
  /**
   * Rendered inside the scroller, or directly in the filling area when `fillHeight` is set.
   */
  children?: ReactNode;
}

/** Everything around a screen: menu, header, banners, bottom bar and what floats above them. */
export function KorvelShellChrome(props: KorvelShellProps) {
  // `showHeader` keeps no default here, because leaving it out means different things on filling
  // and on scrolling screens.
  const { subtitle, fillHeight = false, showHeader, hideFillBack = false, children } = props;
  const role = useKorvelRole();
  const { width, height } = useWindowDimensions();
  const say = useVisibleText();
  const insets = useSafeAreaInsets();
  const path = useScreenPath();
  const here = useScreenRoute();
  // A missing provider and a null session both become undefined. The `signedIn` test below
  // compares with undefined, so a null that got through would count as signed in.
  const session = useKorvelAccess()?.session ?? undefined;
  const { vertical } = useBusinessWorkspace();
  // Only a missing title falls back to the page's name; an empty one is kept as given.
  const title = props.title ?? pageName(path, vertical);
  const { active, awaitingControl } = useGuidedWalkthrough();
  // Two sets of rights with separate uses: `permissions` picks the bottom bar's items and goes to
  // the banners, while `withOwnAccount` goes to the sidebar and drawer.
  const { permissions, withOwnAccount, cashierView } = useRoleRights(role, session);
  const keyboardShown = useKeyboardShown();
  // Also the switch for showing any branch in the header. Without it `place` stays empty, even if
  // `branchName` is given. With it, a left-out `branchName` shows this one, null shows none, and a
  // text shows that text.
  const ownBranch = useBranchName();
  const background = useDisplayBackground();
  // Reported back by ShellBanners. It starts false, so until the first report the status bar's
  // room is counted as if there were no banners.
  const [bannersShown, setBannersShown] = useState(false);
  // Needs the path and sign-in state from above, and must run before navigation and swipe, which
  // take its `closeMenus` and `openSidebar`.
  const shell = useShellMenu({
    width,
    path,
    signedIn: session !== undefined,
    preferCompactSidebar: props.preferCompactSidebar ?? false,
  });
  const { menu, compact, bare, noExtras, orderTaking } = shell;
  // Takes `closeMenus`, so that leaving for another screen can put an open menu away.
  // `pendingRoute` lets the bottom bar mark the target before the route has changed.
  const { navigateTo, goBack, canGoBack, landingRoute, pendingRoute } = useShellNavigation(
    role,
    here,
    shell.closeMenus,
  );
  // The swipe is meant for a drawer that is still closed; with a rail, an expanded menu or an open
  // drawer the first argument is false.
  const swipe = useEdgeSwipe(menu === 'drawer' && !shell.drawerOpen, shell.doubleSwipe, shell.openSidebar);

  const look = getHeaderLook(vertical, path);
  // A walkthrough waiting for the menu needs the header, since the menu button stands in it.
  const awaitsMenu = active && awaitingControl === 'menu';
  // With `showHeader` left out, a filling screen gives false (undefined === true) and a scrolling
  // one gives true (undefined !== false).
  const headerWanted = fillHeight ? showHeader === true : showHeader !== false;
  // The kitchen display comes first and wins over everything. After it, `bare` rules the header
  // out, even when a walkthrough waits for the menu.
  const headerShown = shell.showsKitchen || (!bare && (headerWanted || awaitsMenu));
  // `noExtras` has to be asked again: it unmounts ShellBanners, and `bannersShown` may still hold
  // the last report from before.
  const hasBanners = bannersShown && !noExtras;
  // Exactly one part leaves room for the status bar: the header if shown, else the banners, else
  // the body. With an inset of 47 and neither header nor banners, the body gets 47; otherwise it
  // gets 0. Two takers would leave a double gap.
  const topInset = headerShown || hasBanners ? 0 : insets.top;
  // Shared by the header and by the way back on a filling screen. An undefined `onPress` is what
  // hides the button in both places, so a bare shell or an empty history shows none.
  const back = {
    name: landingRoute === '/korvel/dashboard' ? 'Back to main view' : 'Back to previous view',
    onPress: !bare && canGoBack ? goBack : undefined,
  };

  // While taking orders the bar has its own fixed items, whatever the role or permissions.
  const items = orderTaking ? ORDER_TAKING_ITEMS : getBottomBarItems(vertical, role, permissions);
  // Order taking shows the bar beside any form of menu; elsewhere it goes with the drawer. An
  // empty list or an open keyboard hides it in both cases.
  const barShown = (orderTaking || menu === 'drawer') && items.length > 0 && !keyboardShown;
  // The bar floats over the page, so the content is padded by its full height: with a bottom inset
  // of 34 that is 62 + 34 = 96, and the pricing note then sits at 116. Without the bar the values
  // are 0 and 20.
  const barRoom = barShown ? bottomBarHeight + insets.bottom : 0;

  // One set of props for the sidebar and the drawer, so both offer the same entries. The spread
  // calls a hook, so this object must be built on every render and not behind a condition.
  const sidebar = {
    role,
    permissions: withOwnAccount,
    here,
    ...useWorkspaceSwitch(session, cashierView),
    onNavigate: navigateTo,
    onToggleSidebar: shell.toggleSidebar,
    onCloseDrawer: shell.closeMenus,
  };

  // Rail, floating and expanded share one branch of the tree, so a switch between them changes
  // styles and variant but keeps the sidebar mounted. The focus trap is active only while the menu
  // floats over the page.
  return (
    <View
      testID="korvel-screen-root"
      aria-label={say(fillText('Korvel screen: {title}', { title: say(title) }))}
      style={styles.root}
      {...swipe.panHandlers}
    >
      <WorkspaceBackground option={background} width={width} height={height} />
      {menu === 'rail' || menu === 'floating' || menu === 'expanded' ? (
        <View style={menu === 'expanded' ? styles.expandedRoom : styles.railRoom}>
          <FocusTrap
            active={menu === 'floating'}
            onEscape={shell.closeMenus}
            style={[
              styles.sidebar,
              menu !== 'rail' && styles.expanded,
              menu === 'floating' && shadows.drawer,
            ]}
          >
            <ShellSidebar {...sidebar} variant={menu === 'rail' ? 'rail' : 'expanded'} />
          </FocusTrap>
        </View>
      ) : null}
      <View style={[atoms.fill, { paddingBottom: barRoom }]}>
        {headerShown ? (
          <ShellHeader
            title={title}
            subtitle={subtitle}
            place={
              ownBranch && (props.branchName === undefined ? ownBranch : (props.branchName ?? undefined))
            }
            look={look}
            compact={compact}
            onOpenMenu={menu === 'drawer' ? shell.openSidebar : undefined}
            onBack={back.onPress}
            backName={back.name}
            support={noExtras ? null : <SupportHeaderButton />}
            badges={<HeaderBadges {...props} title={title} look={look} compact={compact} />}
          />
        ) : null}
        {noExtras ? null : (
          <ShellBanners
            permissions={permissions}
            topInset={hasBanners && !headerShown ? insets.top : 0}
            onShown={setBannersShown}
          />
        )}
        {orderTaking && !headerShown ? (
          <View style={styles.quiet}>
            <KorvelSyncStatusPill isQuiet />
          </View>
        ) : null}
        <KorvelShellActionsContext value={{ openSidebar: shell.openSidebar }}>
          <KorvelDenseLayoutContext value={false}>
            <ShellBody
              fillHeight={fillHeight}
              compact={compact}
              topInset={topInset}
              accent={fillHeight && !showHeader && !hideFillBack ? look.accent : null}
              pattern={look.pattern}
              backName={back.name}
              onBack={fillHeight && !showHeader && !hideFillBack ? back.onPress : undefined}
            >
              <ShellTopInsetContext value={topInset}>{children}</ShellTopInsetContext>
            </ShellBody>
          </KorvelDenseLayoutContext>
        </KorvelShellActionsContext>
        {menu === 'floating' ? (
          <Pressable
            role="button"
            aria-label={say('Close menu')}
            onPress={shell.closeMenus}
            style={styles.closeLayer}
          />
        ) : null}
      </View>
      {swipe.showsHint ? <SwipeHint onPress={swipe.open} /> : null}
      {barShown ? (
        <ShellBottomBar items={items} here={here} pendingRoute={pendingRoute} onNavigate={navigateTo} />
      ) : null}
      {menu === 'drawer' ? (
        <ShellDrawer open={shell.drawerOpen} onClose={shell.closeMenus}>
          <ShellSidebar {...sidebar} variant="drawer" />
        </ShellDrawer>
      ) : null}
      <PricingToast bottom={barRoom + 20} />
      <ViewTransitionFade />
    </View>
  );
}

/**
 * A floating menu keeps the narrow `railRoom` in the row while the absolute `sidebar` inside it
 * grows to full width, so the page beneath doesn't shift. Its zIndex of 20 must stay above the 10
 * of `closeLayer`, or a press on the menu would close it.
 */
const styles = StyleSheet.create({
  root: { flex: 1, flexDirection: 'row', overflow: 'hidden' },
  railRoom: { width: sizing.sidebarCollapsed, zIndex: 20 },
  expandedRoom: { width: sizing.sidebarExpanded, zIndex: 20 },
  sidebar: { position: 'absolute', top: 0, bottom: 0, left: 0, width: sizing.sidebarCollapsed },
  expanded: { width: sizing.sidebarExpanded },
  quiet: { alignItems: 'center', paddingTop: 2 },
  closeLayer: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, zIndex: 10 },
});
