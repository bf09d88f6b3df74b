import type { Answer, Issue, Order } from '@/apps/korvel/offline/orders/records';
import { inOrder } from '@/apps/korvel/offline/sync/joinLists';

/** Where an order stands that is put before its customer on paper. */
export interface IssueState {
  /** The one that counts. */
  issue?: Issue;
  /** By which the customer took it. */
  acceptance?: Answer;
  cancellation?: Answer;
  /** Why it is being changed since. */
  revising?: string;
}

/**
 * What was accepted first counts, and else the newest: tablets that were apart may have revised what the customer had agreed to by
 * then, and nobody takes that back.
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

/** The lines that nobody changes any more. None: they are being written, or it has no paper. */
export const linesOnPaper = ({ issue, revising }: IssueState): Issue['shares'] | undefined =>
  revising ? undefined : issue?.shares;
