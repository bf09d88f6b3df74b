import { node } from './engine';

// The views that the app draws, and the touches and texts that reach them.

interface View {
  tag: number;
  name: string;
  props: Record<string, unknown>;
  children: View[];
  /** The object by which React knows the view. */
  handle: unknown;
}

type SendEvent = (handle: unknown, type: string, event: object) => void;

const size = { x: 0, y: 0, width: 390, height: 844 };
const box = [0, 0, 100, 40] as const;
const nothing = () => undefined;

function textOf(view: View): string {
  return view.name === 'RCTRawText' ? String(view.props.text) : view.children.map(textOf).join('');
}

const isText = (view: View) => view.name === 'RCTText';
const isField = (view: View) => view.name.includes('TextInput');

export function createScreen() {
  let roots: View[] = [];
  let sendEvent: SendEvent = nothing;
  const drawn = new Set<number>();

  const send = (view: View, type: string, event: object = {}) =>
    sendEvent(view.handle, type, { target: view.tag, ...event });

  /** Answers the paths from the outermost view to each one that is wanted. */
  function pathsTo(isWanted: (view: View) => boolean): View[][] {
    const found: View[][] = [];
    const walk = (view: View, above: View[]) => {
      const path = [...above, view];
      if (isWanted(view)) found.push(path);
      for (const child of view.children) walk(child, path);
    };
    for (const root of roots) walk(root, []);
    return found;
  }

  /** Tells React the place of each new view, as the phone does. */
  function layOut() {
    for (const view of pathsTo((each) => !drawn.has(each.tag)).map((path) => path.at(-1) as View)) {
      drawn.add(view.tag);
      if (view.name === 'RNCSafeAreaProvider') {
        send(view, 'topInsetsChange', { insets: { top: 24, left: 0, right: 0, bottom: 24 }, frame: size });
      }
      if (view.props.onLayout) send(view, 'topLayout', { layout: { ...size, height: 48 } });
    }
  }

  const create = (tag: number, name: string, _root: number, props: object, handle: unknown): View => ({
    tag,
    name,
    props: { ...props },
    children: [],
    handle,
  });
  const copy = (view: View, props: object = {}, children = [...view.children]): View => ({
    ...view,
    props: { ...view.props, ...props },
    children,
  });
  const measure = (_view: View, tell: (...box: number[]) => void) => tell(...box, 0, 0);

  /** The functions by which React draws. */
  const fabric = {
    createNode: create,
    cloneNode: (view: View) => copy(view),
    cloneNodeWithNewChildren: (view: View, children: View[] = []) => copy(view, {}, children),
    cloneNodeWithNewProps: (view: View, props: object) => copy(view, props),
    cloneNodeWithNewChildrenAndProps: (view: View, ...[first, second]: [object, object?]) =>
      Array.isArray(first) ? copy(view, second, first) : copy(view, first, []),
    createChildSet: () => [],
    appendChild(parent: View, child: View) {
      parent.children.push(child);
      return parent;
    },
    appendChildToSet: (set: View[], child: View) => void set.push(child),
    completeRoot(_root: number, views: View[]) {
      roots = views;
      node.setTimeout(layOut, 0);
    },
    registerEventHandler(handler: SendEvent) {
      sendEvent = handler;
    },
    measure,
    measureInWindow: measure,
    getBoundingClientRect: () => box,
    dispatchCommand: nothing,
    sendAccessibilityEvent: nothing,
    setNativeProps: nothing,
    setIsJSResponder: nothing,
    unstable_DefaultEventPriority: 32,
    unstable_DiscreteEventPriority: 2,
    unstable_ContinuousEventPriority: 8,
    unstable_IdleEventPriority: 268_435_456,
    unstable_getCurrentEventPriority: () => 32,
  };

  const document = {
    linkRootNode: (tag: number, handle: unknown) => create(tag, 'root', tag, {}, handle),
    getBoundingClientRect: () => box,
    measure,
    measureInWindow: measure,
    isConnected: () => true,
    setNativeProps: nothing,
  };

  return {
    fabric,
    document,

    /** Every text, name and hint on the screen, one a line. */
    read: (): string =>
      pathsTo((view) => isText(view) || Boolean(view.props.accessibilityLabel))
        .filter((path) => !path.slice(0, -1).some(isText))
        .map((path) => path.at(-1) as View)
        .map((view) => String(isText(view) ? textOf(view) : view.props.accessibilityLabel))
        .join('\n'),

    /** False while there is no such thing to press. */
    async press(label: string): Promise<boolean> {
      const isWanted = (view: View) =>
        view.props.accessibilityLabel === label || (isText(view) && textOf(view) === label);
      const target = pathsTo(isWanted)
        .map((path) => path.findLast((view) => view.props.onStartShouldSetResponder))
        .findLast(Boolean);
      if (!target) return false;
      const touch = () => {
        const timestamp = node.performance.now();
        return { identifier: 0, target: target.tag, pageX: 20, pageY: 20, timestamp };
      };
      const down = touch();
      send(target, 'topTouchStart', { ...down, touches: [down], changedTouches: [down] });
      await new Promise((done) => node.setTimeout(done, 60));
      const up = touch();
      send(target, 'topTouchEnd', { ...up, touches: [], changedTouches: [up] });
      return true;
    },

    async type(label: string, text: string): Promise<boolean> {
      const field = pathsTo((view) => isField(view) && view.props.accessibilityLabel === label)
        .at(-1)
        ?.at(-1);
      if (!field) return false;
      send(field, 'topFocus');
      send(field, 'topChange', { text, eventCount: 1 });
      await new Promise((done) => node.setTimeout(done, 30));
      send(field, 'topBlur');
      return true;
    },
  };
}
