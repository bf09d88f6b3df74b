import { type ReactNode, type RefObject, useContext, useEffect, useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import {
  GuidedWalkthroughContext,
  useGuidedTarget,
  useGuidedWalkthrough,
  useNamedTarget,
} from './guidedWalkthrough';

/** A slow typist pauses after each letter: only a longer pause means that the field is done. */
const SETTLED_MS = 1500;
/** Time to see what has come of it. */
const TAPPED_MS = 500;

export interface GuidedFieldProps {
  /** "product:name" */
  target: string;
  /** What was entered; absent while it is not good enough to go on. */
  value: string | undefined;
  /** Filled by buttons: nobody looks for the next letter. */
  isTapped?: boolean;
  children: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** Whether the value was left as it is for a while; absent, it is not good enough to go on. */
function useSettled(isWatched: boolean, value: string | undefined, pauseMs = SETTLED_MS): boolean {
  const [settled, setSettled] = useState<string>();
  useEffect(() => {
    if (!isWatched) return;
    const timer = setTimeout(() => setSettled(value), pauseMs);
    return () => clearTimeout(timer);
  }, [isWatched, value, pauseMs]);
  return value !== undefined && value === settled;
}

interface FieldState {
  /** What was entered; absent while it is not good enough to go on. */
  value: string | undefined;
  /** Whoever has left the field is done with it. */
  isFocused: boolean;
  isSearch: boolean;
}

/** Lets lessons find a field by its name. A search has done its work once something was looked for. */
export function useFieldTarget(
  name: string | undefined,
  place: RefObject<View | null>,
  { value, isFocused, isSearch }: FieldState,
): void {
  const isRunning = useContext(GuidedWalkthroughContext)?.active === true;
  const isFilled = useSettled(isRunning, value, isFocused ? SETTLED_MS : TAPPED_MS);
  const [hasServed, setHasServed] = useState(false);
  if (isSearch && isFilled && !hasServed) setHasServed(true);
  useNamedTarget('field', name, place, isFilled || hasServed);
}

/** A field that the walkthrough can point at until it is filled. */
export function GuidedField({ target, value, isTapped = false, children, style }: GuidedFieldProps) {
  const { active } = useGuidedWalkthrough();
  const { ref, onLayout } = useGuidedTarget(
    target,
    useSettled(active, value, isTapped ? TAPPED_MS : undefined),
  );
  return (
    <View ref={ref} onLayout={onLayout} style={style}>
      {children}
    </View>
  );
}
