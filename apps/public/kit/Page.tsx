/** @jsxImportSource preact */
import './page.css';
import { type ComponentChildren, type FunctionComponent, render } from 'preact';
import { useCallback, useEffect, useState } from 'preact/hooks';
import { ownPicture } from '@/platform/cloud/ownPicture';
import { languageNow, onLanguage, say, speak } from './say';
import { tradeLogo, tradeOf } from './trades';

// Opened by a server that knows the app alone, a page finds the address that was asked for in its own: before anything reads it.
const asked = new URLSearchParams(location.search).get('at');
if (location.pathname.startsWith('/pages/') && asked?.startsWith('/korvel/'))
  history.replaceState(null, '', asked);

/** Draws the page, and again in each language that its reader chooses. */
export function open(Content: FunctionComponent): void {
  const place = document.getElementById('page');
  if (!place) return;
  const draw = () => {
    document.documentElement.lang = languageNow() === 'filipino' ? 'fil' : 'en';
    render(<Content />, place);
  };
  place.textContent = '';
  onLanguage(draw);
  draw();
}

/** A message ends its sentence, or its brackets, behind a link: no link of ours does. */
const withoutSentence = (text: string) => text.replace(/[.,;:!?)\]}>'"”’»]+$/, '');

export const parameter = (name: string): string =>
  withoutSentence(new URLSearchParams(location.search).get(name) ?? '');
/** Empty where the link was cut off before it. */
export const linkOfShop = (): string =>
  withoutSentence(decodeURIComponent(location.pathname.split('/')[3] ?? ''));

const PRODUCT = 'Korvel';
const TOKEN = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;
export const isToken = (text: string): boolean => TOKEN.test(text);

/** Absent while it loads, null where there is nothing, or nobody answered. */
export function useLoaded<Value>(load: () => Promise<Value | null>) {
  const [value, setValue] = useState<Value | null>();
  const again = useCallback(async () => {
    const next = await load().catch(() => null);
    // The value that is there stays: a weak line takes nobody's card away.
    setValue((shown) => next ?? shown ?? null);
    return next;
  }, [load]);
  useEffect(() => void again(), [again]);
  const retry = () => {
    setValue(undefined);
    void again();
  };
  return { value, again, retry };
}

export interface Shop {
  businessVertical?: string;
  logoUrl?: string | null;
}

interface HeadProps {
  shop: Shop;
  title: string;
  /** The name of the page in the browser. */
  tab?: string;
  /** The colour of a shop that has chosen its own. */
  color?: string;
  /** The colour of the line below it, where the shop has chosen one. */
  accent?: string;
  children?: ComponentChildren;
}

/** The shop's name in its colours. */
export function Head({ shop, title, tab, color, accent, children }: HeadProps) {
  const { soft, from, to } = tradeOf(shop.businessVertical);
  const colors = color ? { '--from': color, '--to': color } : { '--from': from, '--to': to };
  const behindTitle = color ?? to;
  const name = tab || title || PRODUCT;
  useEffect(() => document.documentElement.style.setProperty('--soft', soft), [soft]);
  useEffect(() => {
    // Tomorrow somebody looks for it among twenty others.
    document.title = name;
  }, [name]);
  return (
    <header
      class="head"
      style={{
        ...colors,
        color: isPale(behindTitle) ? '#10231c' : undefined,
        borderBottom: accent && `4px solid ${accent}`,
      }}
    >
      <div>
        <img class="logo" alt="" src={ownPicture(shop.logoUrl) ?? tradeLogo(shop.businessVertical)} />
        <div class="grow">
          <h1>{title}</h1>
          {children}
        </div>
        <LanguageButton />
      </div>
    </header>
  );
}

/** Answers whether a colour lacks the contrast with white that small bold letters need. */
function isPale(color: string): boolean {
  const parts = (/^#(..)(..)(..)$/.exec(color) ?? []).slice(1).map((part) => {
    const light = Number.parseInt(part, 16) / 255;
    return light <= 0.04 ? light / 12.92 : ((light + 0.055) / 1.055) ** 2.4;
  });
  const [red = 0, green = 0, blue = 0] = parts;
  return 1.05 / (0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05) < 3;
}

function LanguageButton() {
  const isFilipino = languageNow() === 'filipino';
  return (
    <button
      type="button"
      class="language"
      lang={isFilipino ? 'en' : 'fil'}
      onClick={() => speak(isFilipino ? 'english' : 'filipino')}
    >
      {isFilipino ? 'English' : 'Filipino'}
    </button>
  );
}

interface NothingProps {
  title: string;
  text: string;
  onRetry: () => void;
  children?: ComponentChildren;
}

/** The same for a link that leads nowhere and a line that is down: neither says who is known here. */
export const Nothing = ({ title, text, onRetry, children }: NothingProps) => (
  <>
    <Head shop={{}} title={PRODUCT} />
    <main>
      <section class="card center">
        <h2>{title}</h2>
        <p class="muted">{text}</p>
        <button type="button" class="button main" onClick={onRetry}>
          {say('Try again')}
        </button>
      </section>
      {children}
    </main>
  </>
);

export const Opening = ({ text }: { text: string }) => (
  <>
    <div class="opening" />
    <p class="center" role="status">
      {text}
    </p>
  </>
);
