import type { ReactNode } from 'react';

export interface HtmlPageProps {
  html: string;
  title: string;
}

/** Phones show a document in their print dialog. */
export const showsHtmlPages: boolean = false;

export function HtmlPage(_props: HtmlPageProps): ReactNode {
  return null;
}
