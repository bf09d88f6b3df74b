interface Entry {
  /** The router's name for the page. */
  id?: string;
  /** How many entries of this page's document lie below. */
  place?: number;
}

interface Step {
  goBack: () => void;
  /** A layer over the page; else the page itself has come to a later step. */
  isLayer: boolean;
  /** Whether another page lies over this one: its steps keep their places until it is seen again. */
  isCovered: () => boolean;
}

/** What Back leads out of before the page is left, the latest last. */
const steps: Step[] = [];
const shownSteps = () => steps.filter(({ isCovered }) => !isCovered());

/** A form may have changed below a layer since that was opened. */
const topLayer = () => shownSteps().findLast(({ isLayer }) => isLayer);

/** Where the browser stands, as far as the router knows. */
let here = { place: 0, id: undefined as string | undefined, url: '' };
/** The router itself goes through the history: nobody has pressed Back. */
let isRoutersTurn = false;
let goBackOneStep: (() => void) | null = null;

const entry = () => (window.history.state as Entry | null) ?? {};

function stay(place = entry().place ?? 0) {
  here = { place, id: entry().id, url: window.location.href };
}

/**
 * Called before the router begins to listen, since a browser's window tells its listeners in that order.
 *
 * Back with something open over the page leads to the entry below, unseen by the router, and from there to the page again.
 * So nothing has to be taken out of the history when a sheet is closed by its own button, or while another page opens.
 */
export function hearStepsFirst(): void {
  const { history } = window;
  const push = history.pushState.bind(history);
  const replace = history.replaceState.bind(history);
  const go = history.go.bind(history);

  history.pushState = (state, unused, url) => {
    push({ ...state, place: here.place + 1 }, unused, url);
    stay();
  };
  history.replaceState = (state, unused, url) => {
    replace({ ...state, place: here.place }, unused, url);
    stay();
  };
  history.go = (delta) => {
    isRoutersTurn = true;
    go(delta);
  };
  stay();

  window.addEventListener('popstate', (event) => {
    const { place = 0, id } = entry();
    const isBack = place < here.place && !isRoutersTurn;
    isRoutersTurn = false;
    if (goBackOneStep && place === here.place) {
      event.stopImmediatePropagation();
      goBackOneStep();
      goBackOneStep = null;
    } else if (goBackOneStep || (isBack && isPageCovered())) {
      event.stopImmediatePropagation();
      goBackOneStep ??= (topLayer() ?? shownSteps().at(-1))?.goBack ?? null;
      go(here.place - place);
    } else if (isBack && id !== undefined && id === here.id) {
      // The floor below the first page: whoever comes here is on their way out. An installed app stays until the next Back.
      event.stopImmediatePropagation();
      replace({ id, place }, '', here.url);
      stay(place);
      go(-1);
    } else {
      stay(place);
    }
  });

  // The layers themselves hear Escape only once they have faded in, and until they have faded out: the one below would close,
  // or none. It is the key's way up, as a field on a layer hears it first.
  const leaveLayer = (event: KeyboardEvent) => {
    const layer = event.key === 'Escape' && topLayer();
    if (!layer) return;
    event.stopPropagation();
    layer.goBack();
  };
  window.addEventListener('keyup', leaveLayer, true);
}

export const isPageCovered = (): boolean => shownSteps().length > 0;

/** Answers how to take it back. */
export function addStep(goBack: () => void, isLayer: boolean, isCovered = () => false): () => void {
  // Back from the first page leaves the app, and nobody is asked: it needs an entry below that is the same page.
  if (here.place === 0) window.history.pushState(window.history.state, '');
  const step = { goBack, isLayer, isCovered };
  steps.push(step);
  return () => {
    steps.splice(steps.indexOf(step), 1);
  };
}
