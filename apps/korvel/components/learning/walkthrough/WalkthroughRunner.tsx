import { usePathname } from 'expo-router';
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { DashboardButton } from '@/apps/korvel/services/dashboard/menuTiles';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { savedWalkthroughs } from '@/apps/korvel/services/learning/learningStores';
import { stepAhead, stepBehind, stepToShow } from '@/apps/korvel/services/learning/stepToShow';
import { ANY_OTHER_PAGE, type WalkthroughStep } from '@/apps/korvel/services/learning/walkthroughStep';
import { walkthroughSteps } from '@/apps/korvel/services/learning/walkthroughSteps';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { findTarget, guidedTargets } from '@/ui/context/guidedTargets';
import { FINISHED, FinishedCard } from './FinishedCard';
import type { ShownStep } from './shownStep';

/** A page opens, a form reads what it shows: on a slow phone it takes that long. */
const MISSING_MS = 4000;
const SETTLED_MS = 400;
const HOME = '/korvel/dashboard';

interface WalkthroughRunnerProps {
  id: string;
  startAt: number;
  tiles: readonly DashboardButton[];
  vertical: Edition;
  landingRoute: string;
  permissions: readonly string[];
  /** Hears first what the page has to look for. */
  onBegin: (targets: ReadonlySet<string>) => void;
  onShow: (step: ShownStep) => void;
  onFinish: () => void;
}

/** Follows what people do, and says which control is lit. */
export default function WalkthroughRunner({
  id,
  tiles,
  vertical,
  landingRoute,
  permissions,
  ...run
}: WalkthroughRunnerProps) {
  const [isAtHome] = useState(cleanKorvelRoute(usePathname()) === HOME);
  const { value: steps } = useLoaded({
    of: id,
    load: () => walkthroughSteps({ id, tiles, vertical, landingRoute, permissions, isAtHome }),
  });
  return steps ? <RunningSteps {...run} id={id} steps={steps} /> : null;
}

interface RunningStepsProps
  extends Pick<WalkthroughRunnerProps, 'id' | 'startAt' | 'onBegin' | 'onShow' | 'onFinish'> {
  steps: readonly WalkthroughStep[];
}

function RunningSteps({ id, startAt, steps, onBegin, onShow, onFinish }: RunningStepsProps) {
  const path = cleanKorvelRoute(usePathname());
  const targets = useSyncExternalStore(guidedTargets.subscribe, guidedTargets.now);
  const [at, setAt] = useState(startAt);
  const [lostAt, setLostAt] = useState<number>();
  const sentTo = useRef<number>(undefined);
  const ledBackFrom = useRef<number>(undefined);

  const isHere = ({ route }: WalkthroughStep) =>
    route === ANY_OTHER_PAGE ? path !== HOME : cleanKorvelRoute(route) === path;
  const find = (index: number) => {
    const step = steps[index];
    const target = step && isHere(step) ? findTarget(targets, step.target) : undefined;
    // What is only read may be a field, filled or not.
    return step?.isToRead && target ? {} : target;
  };
  const begin = useEffectEvent(() => onBegin(new Set(steps.map(({ target }) => target))));
  useEffect(() => begin(), []);

  const isFinished = at >= steps.length;
  const found = isFinished ? undefined : stepToShow(steps.length, at, find);
  if (found !== undefined && found !== at) setAt(found);
  const isThere = found !== undefined;
  const current = steps[at];
  const state = isThere ? 'lit' : lostAt === at ? 'lost' : 'waiting';

  useEffect(() => {
    savedWalkthroughs.update((now) => ({ ...now, steps: { ...now.steps, [id]: at } })).catch(() => undefined);
  }, [id, at]);

  const lookElsewhere = useEffectEvent(() => {
    // The same control may have been that of an earlier step: it comes for this one.
    const before = stepBehind(at, (index) =>
      steps[index]?.target === current?.target ? undefined : find(index),
    );
    const isElsewhere = current && !isHere(current) && sentTo.current !== at;
    // A next step on a page of its own means that what was done on this one is behind.
    const leadsBack = before !== undefined && !(isElsewhere && current.route !== ANY_OTHER_PAGE);
    // Led back once already, and it doesn't come: it is not needed here.
    const ahead = !isElsewhere && (!leadsBack || ledBackFrom.current === at);
    const next = ahead ? stepAhead(steps.length, at, find) : undefined;
    if (next !== undefined) setAt(next);
    else if (leadsBack) {
      ledBackFrom.current = at;
      setAt(before);
    } else if (isElsewhere) {
      sentTo.current = at;
      void replaceRoute(current.route === ANY_OTHER_PAGE ? HOME : current.route);
    } else setLostAt(at);
  });
  // Another page, or another step, gets its own time, and so does a page that is still being filled.
  const missing = isThere || isFinished ? undefined : `${at} ${path}`;
  useEffect(() => {
    if (!missing || !targets) return;
    const timer = setTimeout(lookElsewhere, MISSING_MS);
    return () => clearTimeout(timer);
  }, [missing, targets]);

  const show = useEffectEvent((at: number, state: ShownStep['state']) => {
    if (!current) return;
    const { target, name, text, todo, control = 'control', leadsTo, showsPage, isToRead, place } = current;
    onShow({
      state,
      control,
      leadsTo,
      showsPage,
      isToRead,
      target,
      title: name,
      text,
      todo,
      at: place?.at ?? at + 1,
      of: place?.of ?? steps.length,
      onUse() {
        // A field is done once it is filled.
        if (!isToRead && findTarget(guidedTargets.now(), target)?.isDone !== undefined) return;
        current.onUse?.();
        setAt(at + 1);
      },
    });
  });
  useEffect(() => show(at, state), [at, state]);

  // A slip that was still being made may open over it: it comes on top again.
  const isCovered =
    targets.targets.some((target) => target.id === FINISHED) && !findTarget(targets, FINISHED);
  const [times, setTimes] = useState(0);
  useEffect(() => {
    if (!isCovered) return;
    const timer = setTimeout(() => setTimes((before) => before + 1), SETTLED_MS);
    return () => clearTimeout(timer);
  }, [isCovered]);

  return isFinished ? <FinishedCard key={times} id={id} onClose={onFinish} /> : null;
}
