import type { Answer, Issue, Order } from '@/apps/korvel/offline/orders/types';
import { inOrder } from '@/apps/korvel/offline/sync/joinLists';

/** As it stands on the paper: each revision of a quotation has the same number. */
export const revisedNumber = (number: string, revision: number): string =>
  revision > 0 ? `${number} R${revision}` : number;

/** The state of an order that is put before its customer on paper. */
export interface IssueState {
  /** The one that counts. */
  issue?: Issue;
  /** The answer with which the customer took it. */
  acceptance?: Answer;
  cancellation?: Answer;
  /** Why it is being changed since. */
  revising?: string;
}

/**
 * Finds the issue of a quotation that counts: the first that was accepted, and else the newest. Tablets that
 * were apart may have revised what the customer had agreed to by then, and nobody takes that back.
 */
export function readIssues({ issues = [], answers = [], changes }: Order): IssueState {
  const told = [...answers].sort(inOrder);
  const ids = new Set(issues.map(({ id }) => id));
  const acceptance = told.find(({ kind, of }) => kind === 'accepted' && ids.has(of));
  const newest = [...issues].sort((a, b) => a.revision - b.revision || inOrder(a, b)).at(-1);
  const issue = issues.find(({ id }) => id === acceptance?.of) ?? newest;
  const cancellation = told.find(({ kind }) => kind === 'cancelled');
  const begun = [...changes].sort(inOrder).findLast(({ set }) => set.revising !== undefined);
  const isRevising = issue && !acceptance && !cancellation && begun && begun.seq > issue.seq;
  return { issue, acceptance, cancellation, revising: (isRevising && begun.set.revising) || undefined };
}

/** The fields that somebody changes who writes a quotation. */
const WRITTEN: ReadonlySet<string> = new Set([
  ...['cancelled', 'customerId', 'customerName', 'quotationDate', 'terms', 'preparedBy', 'discount', 'rules'],
  'revising',
]);

/**
 * Answers an order without what was written of revisions that were given up, also by a tablet that heard of
 * it later: the next one begins from the paper. Where a tablet that was apart has put such a revision on
 * paper, it was not given up.
 */
export function withoutGivenUp(order: Order): Order {
  const { changes, lines, issues = [] } = order;
  if (!changes.some(({ set }) => set.revising === null)) return order;
  const steps = [...changes.filter(({ set }) => set.revising !== undefined), ...issues].sort(inOrder);
  const dropped: Array<{ from: number; until: number }> = [];
  let from: number | undefined;
  /** The last one that ended may yet turn up on paper. */
  let isLast = false;
  for (const step of steps) {
    if (!('set' in step)) {
      if (isLast) dropped.pop();
      from = undefined;
      isLast = false;
    } else if (step.set.revising) {
      const given = isLast ? dropped.at(-1) : undefined;
      if (given) given.until = step.seq;
      from ??= step.seq;
      isLast = false;
    } else if (from !== undefined) {
      dropped.push({ from, until: Number.POSITIVE_INFINITY });
      from = undefined;
      isLast = true;
    }
  }
  const isKept = ({ seq }: { seq: number }) =>
    !dropped.some((revision) => seq >= revision.from && seq < revision.until);
  const isWriting = ({ set }: Order['changes'][number]) =>
    Object.keys(set).every((field) => WRITTEN.has(field));
  return {
    ...order,
    lines: lines.filter((line) => isKept(line) || issues.some(({ shares }) => line.id in shares)),
    changes: changes.filter((change) => isKept(change) || !isWriting(change)),
  };
}

/** The order as if the revision that has begun were given up. */
export const asOnPaper = (order: Order): Order => ({
  ...order,
  changes: [
    ...order.changes,
    { id: '', seq: Number.MAX_SAFE_INTEGER, at: order.updatedAt, deviceId: '', set: { revising: null } },
  ],
});

/** The lines that nobody changes any more. None: they are being written, or it has no paper. */
export const linesOnPaper = ({ issue, revising }: IssueState): Issue['shares'] | undefined =>
  revising ? undefined : issue?.shares;
