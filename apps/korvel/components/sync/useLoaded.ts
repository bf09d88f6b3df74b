import { use, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { DataDomain } from '@/apps/korvel/offline/store/cacheAsideService';
import { ScreenShownContext } from '@/ui/context/screenShown';
import { useBusinessDay } from './useBusinessDay';
import { useCacheAsideRefresh } from './useCacheAsideRefresh';

export interface LoadedSource<T> {
  /**
   * Whose data it is: a branch, a customer. Another one's is never shown, not for a moment. While it is undefined,
   * there is nothing to ask for yet.
   */
  of: unknown;
  /** The filter or the order: what was found before stays until the new answer is here. */
  by?: unknown;
  /** The names that the change bus has for this data. */
  domains?: readonly (DataDomain | (string & {}))[];
  load: () => Promise<T>;
  /** Answers what was read before the screen was there, to be drawn at once. */
  known?: () => NoInfer<T> | undefined;
}

export type Loaded<T> = {
  /**
   * The question that is asked. Another subject or filter makes another one: what a list remembers of its
   * place belongs to it.
   */
  question: string | undefined;
  /** Asks again, after a failure or for somebody who pulls the list down. */
  again: () => void;
} & (
  | { state: 'loading'; value?: undefined; error?: undefined }
  | { state: 'ready'; value: T; error?: undefined }
  /** With a value, it is an older one that could not be renewed. */
  | { state: 'failed'; value?: T; error: unknown }
);

type Answer<T> = { state: 'ready'; value: T } | { state: 'failed'; error: unknown };
type Shown<T> = { subject: string | undefined; answer: Answer<T>; value?: T };

/**
 * Reads what a screen shows of a store: at once and after each change. One question at a time, so that
 * changes without a pause cannot keep the answer away, and a screen under another one asks when it is shown
 * again.
 */
export function useLoaded<T>({ of, by, domains = [], load, known }: LoadedSource<T>): Loaded<T> {
  const subject = of === undefined ? undefined : JSON.stringify(of);
  const question = subject === undefined ? undefined : JSON.stringify([subject, by]);
  /** Tomorrow the same words ask for something else: what is sold today, who is late, what has expired. */
  const day = useBusinessDay();
  const asked = question && `${day} ${question}`;
  const [shown, setShown] = useState<Shown<T> | undefined>(() => {
    const value = known?.();
    return value === undefined ? undefined : { subject, answer: { state: 'ready', value }, value };
  });
  const isShown = use(ScreenShownContext);
  const reader = useRef<{ change: () => void; resume: () => void }>(null);

  const mayAsk = useEffectEvent(() => isShown);
  const ask = useEffectEvent(async (): Promise<Answer<T>> => {
    try {
      return { state: 'ready', value: await load() };
    } catch (error) {
      return { state: 'failed', error };
    }
  });
  useEffect(() => {
    if (asked === undefined) return;
    // The subject is that of the time of asking: the answer may come when the screen has already turned to
    // somebody else.
    const take = (answer: Answer<T>) =>
      setShown((before) => {
        const own = before?.subject === subject ? before : undefined;
        if (answer.state === 'failed') return { subject, answer, value: own?.value };
        const isSame = own?.answer.state === 'ready' && own.answer.value === answer.value;
        return isSame ? own : { subject, answer, value: answer.value };
      });
    let isLeft = false;
    let isAsking = false;
    let isStale = true;
    async function resume() {
      if (isAsking) return;
      isAsking = true;
      while (isStale && !isLeft && mayAsk()) {
        isStale = false;
        const answer = await ask();
        if (!isLeft) take(answer);
      }
      isAsking = false;
    }
    function change() {
      isStale = true;
      void resume();
    }
    reader.current = { change, resume };
    void resume();
    return () => {
      isLeft = true;
      reader.current = null;
    };
  }, [subject, asked]);

  useEffect(() => {
    if (isShown) reader.current?.resume();
  }, [isShown]);

  const again = () => reader.current?.change();
  useCacheAsideRefresh(domains, again);

  if (!shown || shown.subject !== subject) return { state: 'loading', question, again };
  const { answer, value } = shown;
  return answer.state === 'ready' ? { ...answer, question, again } : { ...answer, value, question, again };
}
