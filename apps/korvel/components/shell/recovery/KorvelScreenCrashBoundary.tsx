import { Component, type ComponentType, type ErrorInfo, type ReactNode, Suspense } from 'react';
import { StyleSheet, View } from 'react-native';
import { compactErrorMessage } from '@/apps/korvel/services/support/compactErrorMessage';
import {
  isMissingCode,
  mayReloadByItself,
  reloadForMissingCode,
} from '@/apps/korvel/services/updates/missingCode';
import { ScreenRecoveryCard } from './ScreenRecoveryCard';

interface KorvelScreenCrashBoundaryProps {
  /** The path of what is shown: another one begins afresh. */
  routeKey: string;
  children: ReactNode;
  /** What is drawn around the recovery card; it may itself be what is broken. */
  frame?: ComponentType<{ children: ReactNode }>;
  /** Called in place of building the children anew. */
  onRetry?: () => void;
}

interface State {
  /** Anything can be thrown, nothing at all included. */
  crash: { thrown: unknown } | null;
  /**
   * The screen's code is missing, and the page is about to fetch that: there is nothing to tell anybody yet.
   */
  isReloading: boolean;
  routeKey: string;
  retryKey: number;
}

/** Turns a rendering error of a screen into a card, while everything around it keeps running. */
export class KorvelScreenCrashBoundary extends Component<KorvelScreenCrashBoundaryProps, State> {
  override state: State = { crash: null, isReloading: false, routeKey: this.props.routeKey, retryKey: 0 };

  static getDerivedStateFromError(thrown: unknown): Partial<State> {
    return { crash: { thrown }, isReloading: mayReloadByItself(thrown) };
  }

  static getDerivedStateFromProps(
    { routeKey }: KorvelScreenCrashBoundaryProps,
    state: State,
  ): Partial<State> | null {
    if (routeKey === state.routeKey) return null;
    return state.crash ? { routeKey, crash: null, retryKey: state.retryKey + 1 } : { routeKey };
  }

  override componentDidCatch(thrown: unknown, { componentStack }: ErrorInfo) {
    const { routeKey } = this.props;
    console.error('[Korvel screen boundary]', routeKey, compactErrorMessage(thrown), componentStack);
    if (this.state.isReloading) void this.reload();
  }

  async reload() {
    if (!(await reloadForMissingCode().catch(() => false))) this.setState({ isReloading: false });
  }

  retry = async () => {
    if (isMissingCode(this.state.crash?.thrown) && (await reloadForMissingCode())) return;
    this.setState(({ retryKey }) => ({ crash: null, retryKey: retryKey + 1 }));
  };

  override render() {
    const { crash, isReloading, retryKey } = this.state;
    const { children, routeKey, frame: Frame, onRetry = this.retry } = this.props;
    if (!crash) {
      return (
        <View key={retryKey} style={styles.whole}>
          {children}
        </View>
      );
    }
    if (isReloading) return <View style={styles.whole} />;
    const card = <ScreenRecoveryCard reference={compactErrorMessage(crash.thrown)} onRetry={onRetry} />;
    if (!Frame) return card;
    return (
      <KorvelScreenCrashBoundary routeKey={routeKey} onRetry={onRetry}>
        <Suspense fallback={card}>
          <Frame>{card}</Frame>
        </Suspense>
      </KorvelScreenCrashBoundary>
    );
  }
}

const styles = StyleSheet.create({ whole: { flex: 1 } });
