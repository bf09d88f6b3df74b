/** @jsxImportSource preact */
import './paper.css';
import type { ComponentChildren } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { Head, Opening } from '@/apps/public/kit/Page';
import { say } from '@/apps/public/kit/say';
import { type PaperTemplate, reasonOf, token } from './linkedPaper';

const TRADE = 'duvozoz';

interface PaperHeadProps {
  template: PaperTemplate | null | undefined;
  business?: string;
  children?: ComponentChildren;
}

export const PaperHead = ({ template, business, children }: PaperHeadProps) => (
  <Head
    shop={{ businessVertical: TRADE, logoUrl: template?.logoFileRef }}
    title={template?.tradeName || template?.legalName || business || ''}
    color={template?.primaryColor}
  >
    {children}
  </Head>
);

interface SaidProps {
  mark: string;
  isNo?: boolean;
  title: string;
  text: string;
  children?: ComponentChildren;
}

/** Instead of the page: there is nothing more to do on it. */
export const Said = ({ mark, isNo = false, title, text, children }: SaidProps) => (
  <main class="paper">
    <section class="card said">
      <span class={`mark${isNo ? ' no' : ''}`} aria-hidden>
        {mark}
      </span>
      <h2>{title}</h2>
      <p class="muted">{text}</p>
      {children}
    </section>
  </main>
);

interface LinkedProps<Paper> {
  opening: string;
  unavailable: string;
  incomplete: string;
  expired: string;
  load: () => Promise<Paper>;
  children: (paper: Paper) => ComponentChildren;
}

/** Reads what the link's token leads to. */
export function Linked<Paper>({
  opening,
  unavailable,
  incomplete,
  expired,
  load,
  children,
}: LinkedProps<Paper>) {
  const [state, setState] = useState<{ paper?: Paper; fault?: string }>(() =>
    token ? {} : { fault: incomplete },
  );
  const read = () =>
    void load().then(
      (paper) => setState(paper ? { paper } : { fault: expired }),
      (error) => setState({ fault: reasonOf(error, expired) }),
    );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a page has one link
  useEffect(() => {
    if (token) read();
  }, []);
  if (state.paper) return <>{children(state.paper)}</>;
  if (!state.fault) return <Opening text={opening} />;
  return (
    <>
      <PaperHead template={null} />
      <Said mark="!" isNo title={unavailable} text={state.fault}>
        {token ? (
          <button
            type="button"
            class="button"
            onClick={() => {
              setState({});
              read();
            }}
          >
            {say('Try again')}
          </button>
        ) : null}
      </Said>
    </>
  );
}
