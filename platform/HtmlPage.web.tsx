import type { HtmlPageProps } from './HtmlPage';

export const showsHtmlPages: boolean = true;

/** A document in a frame of its own, whose scripts do not run. */
export function HtmlPage({ html, title }: HtmlPageProps) {
  return (
    <iframe
      srcDoc={html}
      title={title}
      sandbox=""
      style={{ width: '100%', height: '100%', border: 0, backgroundColor: '#fff' }}
    />
  );
}
