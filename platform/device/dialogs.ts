export interface DialogChoice<Value> {
  label: string;
  value: Value;
  style?: 'default' | 'cancel' | 'destructive';
}

export interface DialogRequest<Value> {
  title: string;
  message?: string;
  /** One to eight. */
  choices: ReadonlyArray<DialogChoice<Value>>;
  /** The answer of someone who closes the dialog without a choice; without one the dialog stays until a choice. */
  dismissValue?: Value;
}

/** A dialog on its way to the screen. */
export interface OpenDialog {
  id: number;
  request: DialogRequest<unknown>;
  answer(value: unknown): void;
}

const waiting: OpenDialog[] = [];
const hosts = new Set<() => void>();
/** Hosts among the pages of an app. */
const innerHosts = new Set<() => void>();
let lastId = 0;

function tellHosts() {
  for (const host of [...hosts]) host();
}

/** The dialog to show now: the others wait for its answer. One host draws them: the inner one, where there is one. */
export const dialogQueue = {
  first: (): OpenDialog | null => (innerHosts.size === 0 ? dialogQueue.firstInside() : null),
  firstInside: (): OpenDialog | null => waiting[0] ?? null,
  subscribe(host: () => void): () => void {
    hosts.add(host);
    return () => {
      hosts.delete(host);
    };
  },
  subscribeInside(host: () => void): () => void {
    innerHosts.add(host);
    const unsubscribe = dialogQueue.subscribe(host);
    tellHosts();
    return () => {
      innerHosts.delete(host);
      unsubscribe();
      tellHosts();
    };
  },
};

export function showDialog<Value>(request: DialogRequest<Value>): Promise<Value> {
  if (request.choices.length < 1 || request.choices.length > 8) {
    return Promise.reject(new Error(`A dialog has one to eight choices, not ${request.choices.length}.`));
  }
  return new Promise((resolve) => {
    lastId += 1;
    const dialog: OpenDialog = {
      id: lastId,
      request,
      answer(value) {
        const place = waiting.indexOf(dialog);
        if (place < 0) return;
        waiting.splice(place, 1);
        resolve(value as Value);
        tellHosts();
      },
    };
    waiting.push(dialog);
    tellHosts();
  });
}

/** Tells something; there is nothing to choose. */
export function notify(title: string, message?: string): Promise<void> {
  return showDialog({
    title,
    message,
    choices: [{ label: 'OK', value: undefined }],
    dismissValue: undefined,
  });
}

export interface Confirmation {
  title: string;
  message?: string;
  confirmLabel: string;
  cancelLabel?: string;
  destructive?: boolean;
}

/** True only for someone who pressed the confirming button. */
export function confirm(question: Confirmation): Promise<boolean> {
  return showDialog({
    title: question.title,
    message: question.message,
    choices: [
      { label: question.cancelLabel ?? 'Cancel', value: false, style: 'cancel' },
      { label: question.confirmLabel, value: true, style: question.destructive ? 'destructive' : 'default' },
    ],
    dismissValue: false,
  });
}
