import {
  createContext,
  type ReactNode,
  type RefObject,
  useContext,
  useEffect,
  useEffectEvent,
  useRef,
} from 'react';
import type { View } from 'react-native';
import { partsOfText } from '@/platform/values/filledText';
import { guidedTargets } from './guidedTargets';

export interface TargetRect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** What the walkthrough reads of a tutorial when it starts its hands-on task. */
export interface GuidedTutorial {
  id: string;
  title: string;
}

export interface GuidedWalkthroughContextValue {
  /** The saved state has been read. */
  ready: boolean;
  savedStatus: 'not_started' | 'paused' | 'completed';
  totalSteps: number;
  active: boolean;
  /** What the current step waits for. */
  awaitingControl: 'tile' | 'menu' | 'control' | null;
  highlightedRoute: string | null;
  activeTargetId: string | null;
  start(): void;
  restart(): void;
  startTask(tutorial: GuidedTutorial, moduleRoute: string, moduleLabel: string): void;
  updateTargetRect(targetId: string, rect: TargetRect): void;
  clearTargetRect(targetId: string): void;
  /** False blocks the navigation. */
  handleRoutePress(route: string): boolean;
  /** False keeps the tile from doing its own action. */
  handleDashboardTilePress(route: string): boolean;
}

export const GuidedWalkthroughContext = createContext<GuidedWalkthroughContextValue | null>(null);

function ignore() {}

const noWalkthrough: GuidedWalkthroughContextValue = {
  ready: false,
  savedStatus: 'not_started',
  totalSteps: 0,
  active: false,
  awaitingControl: null,
  highlightedRoute: null,
  activeTargetId: null,
  start: ignore,
  restart: ignore,
  startTask: ignore,
  updateTargetRect: ignore,
  clearTargetRect: ignore,
  handleRoutePress: () => true,
  handleDashboardTilePress: () => true,
};

/** Around pages that nobody is guided through: their controls work as everywhere. */
export function NoWalkthrough({ children }: { children: ReactNode }) {
  return <GuidedWalkthroughContext value={noWalkthrough}>{children}</GuidedWalkthroughContext>;
}

export function useGuidedWalkthrough(): GuidedWalkthroughContextValue {
  const walkthrough = useContext(GuidedWalkthroughContext);
  if (!walkthrough) throw new Error('useGuidedWalkthrough must be used inside GuidedWalkthroughProvider');
  return walkthrough;
}

const measureEveryMs = 90;

export interface GuidedTarget {
  ref: RefObject<View | null>;
  highlighted: boolean;
  /** Given only while highlighted. */
  onLayout: (() => void) | undefined;
}

/**
 * Registers a control that the walkthrough can point at; it is measured only while it does. An empty id, for a control that can't be
 * used yet, registers nothing. `isDone`: of a field, that it is filled; anything else is done once it was pressed.
 */
export function useGuidedTarget(targetId: string, isDone?: boolean): GuidedTarget {
  const ref = useRef<View>(null);
  return { ref, ...useTargetAt(useGuidedWalkthrough(), ref, targetId, isDone) };
}

/** A name as lessons write it: "Complete Sale", "Charge {amount}". */
const asWritten = (name: string) => partsOfText(name)?.[0] ?? name;

/**
 * Makes targets of what lessons find by its English name: "field:Price", "list:reasons". It may stand on a page without a
 * walkthrough, too. No name: it can't be used yet.
 */
export function useNamedTarget(
  kind: 'button' | 'field' | 'list',
  name: string | undefined,
  ref: RefObject<View | null>,
  isDone?: boolean,
): void {
  const walkthrough = useContext(GuidedWalkthroughContext) ?? noWalkthrough;
  const id = walkthrough.active && name ? `${kind}:${asWritten(name)}` : '';
  useTargetAt(walkthrough, ref, id, isDone);
}

/** The targets of the running lesson. Of all that a page shows, only these have to say where they are. */
export const LookedForContext = createContext<ReadonlySet<string> | null>(null);

/** The control that a text stands in: its name is read on it, so whoever looks for the name finds the control. */
export const NamedByTextContext = createContext<RefObject<View | null> | null>(null);

/**
 * Whether the running lesson points at something that reads so, and under which id: "button:Complete Sale", "text:Net sales". All
 * controls and texts ask this, so that a lesson names things as people read them.
 */
export function useLookedFor(kind: 'button' | 'text', name: string | undefined): string | undefined {
  const lookedFor = useContext(LookedForContext);
  const id = lookedFor && name ? `${kind}:${asWritten(name)}` : '';
  return lookedFor?.has(id) ? id : undefined;
}

/** Registers what a lesson looks for. It draws nothing. */
export function FoundTarget({ id, view }: { id: string; view: RefObject<View | null> }): null {
  useTargetAt(useContext(GuidedWalkthroughContext) ?? noWalkthrough, view, id, undefined);
  return null;
}

function useTargetAt(
  { active, activeTargetId, updateTargetRect, clearTargetRect }: GuidedWalkthroughContextValue,
  ref: RefObject<View | null>,
  targetId: string,
  isDone: boolean | undefined,
): Omit<GuidedTarget, 'ref'> {
  const highlighted = targetId !== '' && activeTargetId === targetId;
  // Grows with every highlight that starts or ends, so that late answers are recognised.
  const highlightRun = useRef(0);

  function measure() {
    const view = ref.current;
    const run = highlightRun.current;
    view?.measureInWindow((x, y, width, height) => {
      if (run !== highlightRun.current || view !== ref.current) return;
      if (width > 0 && height > 0) updateTargetRect(targetId, { x, y, width, height });
    });
  }

  const measureNow = useEffectEvent(measure);
  const clear = useEffectEvent((id: string) => clearTargetRect(id));

  useEffect(
    () => (active && targetId ? guidedTargets.add({ id: targetId, isDone, view: ref }) : undefined),
    [active, targetId, isDone, ref],
  );

  useEffect(() => {
    if (!highlighted) return;
    highlightRun.current += 1;
    measureNow();
    const timer = setInterval(measureNow, measureEveryMs);
    return () => {
      clearInterval(timer);
      highlightRun.current += 1;
      clear(targetId);
    };
  }, [highlighted, targetId]);

  return { highlighted, onLayout: highlighted ? measure : undefined };
}
