import type { ReactNode } from 'react';
import type { PageAnswers } from './pageAnswers';

export interface AnsweredPageProps {
  address: string;
  title: string;
  answers: PageAnswers;
}

/** Phones open a page in their browser, which can't ask the app. */
export const showsAnsweredPages: boolean = false;

export function AnsweredPage(_props: AnsweredPageProps): ReactNode {
  return null;
}
