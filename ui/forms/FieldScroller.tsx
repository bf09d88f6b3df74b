import { createContext, type Ref, type RefObject, use, useImperativeHandle, useRef } from 'react';
import { ScrollView, type ScrollViewProps, type View } from 'react-native';
import { isMotionReduced } from '@/ui/useReducedMotion';

const ROOM_ABOVE = 96;

const ScrollToContext = createContext<(field: View) => void>(scrollInPage);

/**
 * The lower end of the part of the page that scrolls around the element: a row of buttons may stand below it.
 */
function endOfScroller({ parentElement }: Element): number {
  if (!parentElement) return window.innerHeight;
  const scrolls = /auto|scroll/.test(getComputedStyle(parentElement).overflowY);
  return scrolls ? parentElement.getBoundingClientRect().bottom : endOfScroller(parentElement);
}

/** A browser knows by itself what an element scrolls in. */
function scrollInPage(field: View | HTMLElement) {
  if (!('scrollIntoView' in field)) return;
  const { top, bottom } = field.getBoundingClientRect();
  const isInSight = top >= ROOM_ABOVE && bottom <= endOfScroller(field);
  if (!isInSight) field.scrollIntoView({ block: 'center', behavior: isMotionReduced() ? 'auto' : 'smooth' });
}

/** The scroller of a form: a field that is wrong, or a failure, brings itself into sight in it. */
export function FieldScroller({ ref, ...props }: ScrollViewProps & { ref?: Ref<ScrollView> }) {
  const scroller = useRef<ScrollView>(null);
  const content = useRef<View>(null);
  useImperativeHandle(ref, () => scroller.current as ScrollView);

  function scrollTo(field: View) {
    if ('scrollIntoView' in field || !content.current) scrollInPage(field);
    else
      field.measureLayout(content.current, (_, y) =>
        scroller.current?.scrollTo({ y: y - ROOM_ABOVE, animated: !isMotionReduced() }),
      );
  }
  return (
    <ScrollToContext value={scrollTo}>
      <ScrollView ref={scroller} innerViewRef={content as RefObject<View>} {...props} />
    </ScrollToContext>
  );
}

export const useScrollToField = () => use(ScrollToContext);
