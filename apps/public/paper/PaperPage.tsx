/** @jsxImportSource preact */
import './paper.css';
import type { ComponentChildren } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { NoAnswer } from '@/apps/public/kit/cloud';
import { Head, Opening } from '@/apps/public/kit/Page';
import { say } from '@/apps/public/kit/say';
import {
  type EndedLink,
  type LinkedPaper,
  type PaperTemplate,
  reasonOf,
  type ShopContact,
  token,
} from './linkedPaper';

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

/** The paper's own phone and address, or else those of the receipts. What is left off the paper stays off here. */
export function AskThem({ template, shop }: Pick<LinkedPaper<unknown>, 'template' | 'shop'>) {
  const shown = (field: 'contact' | 'address', otherwise: string | null = null) =>
    template?.fieldVisibility?.[field] === false ? null : template?.[field] || otherwise;
  const [phone, address] = [shown('contact', shop?.phone), shown('address', shop?.address)];
  if (!phone && !address) return null;
  return (
    <section class="card">
      <h2>{say('Questions?')}</h2>
      {address ? <p>{address}</p> : null}
      {phone ? <Call phone={phone} /> : null}
    </section>
  );
}

const Call = ({ phone }: { phone: string }) => (
  <a class="button" href={`tel:${phone.replace(/[^\d+]/g, '')}`}>
    {say('Call {phone}', { phone })}
  </a>
);

interface LinkedProps<Paper> {
  opening: string;
  unavailable: string;
  incomplete: string;
  expired: string;
  load: () => Promise<Paper | EndedLink>;
  children: (paper: Paper) => ComponentChildren;
}

/** Reads what the link's token leads to. */
export function Linked<Paper extends object>({
  opening,
  unavailable,
  incomplete,
  expired,
  load,
  children,
}: LinkedProps<Paper>) {
  const [state, setState] = useState<{
    paper?: Paper;
    fault?: string;
    ended?: ShopContact;
    isDown?: boolean;
  }>(() => (token ? {} : { fault: incomplete }));
  const read = () =>
    void load().then(
      (paper) => {
        if (!paper) setState({ fault: expired });
        else if ('ended' in paper) setState({ ended: paper.ended });
        else setState({ paper });
      },
      (error) => setState({ fault: reasonOf(error, expired), isDown: error instanceof NoAnswer }),
    );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a page has one link
  useEffect(() => {
    if (token) read();
  }, []);
  if (state.paper) return <>{children(state.paper)}</>;
  if (state.ended) {
    const { businessName, phone } = state.ended;
    return (
      <>
        <PaperHead template={null} business={businessName} />
        <Said
          mark="!"
          isNo
          title={unavailable}
          text={say('This link has ended. Ask {business} for a new one.', { business: businessName })}
        >
          {phone ? <Call phone={phone} /> : null}
        </Said>
      </>
    );
  }
  if (!state.fault) return <Opening text={opening} />;
  return (
    <>
      <PaperHead template={null} />
      <Said mark="!" isNo title={unavailable} text={state.fault}>
        {state.isDown ? (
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
