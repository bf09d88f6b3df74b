import { useEffect, useState } from 'preact/hooks';
import { type Listing, matches } from './Goods';

interface Shelf<Goods> {
  /** The first ones, which came with the shop. */
  first: readonly Goods[];
  /** The goods that lie in the cart already. */
  chosen: readonly Goods[];
  total: number;
  search: string;
  read: (search: string, after: number) => Promise<readonly Goods[]>;
}

interface Found<Goods> {
  search: string;
  goods: readonly Goods[];
  isEnd: boolean;
}

const TYPING_MS = 250;

/** A shop's goods, as far as somebody looks: a large one would keep a slow phone waiting for what nobody sees. */
export function useShelf<Goods extends Listing>({ first, chosen, total, search, read }: Shelf<Goods>) {
  const text = search.trim().toLowerCase();
  const isWhole = total <= first.length;
  const [found, setFound] = useState<Found<Goods>>({ search: '', goods: [], isEnd: false });
  const [isReading, setReading] = useState(false);

  useEffect(() => {
    if (isWhole || text === '') return;
    let isLeft = false;
    const timer = setTimeout(async () => {
      const goods = await read(text, 0).catch(() => undefined);
      if (goods && !isLeft) setFound({ search: text, goods, isEnd: goods.length < first.length });
    }, TYPING_MS);
    return () => {
      isLeft = true;
      clearTimeout(timer);
    };
  }, [text, isWhole, read, first.length]);

  // The copy that was read last says how many are left.
  const latest = new Map([...found.goods, ...chosen, ...first].map((goods) => [goods.id, goods]));
  const isAnswered = found.search === text;
  const begun = text === '' ? [...first, ...(isAnswered ? found.goods : [])] : found.goods;
  const shown =
    isWhole || (text !== '' && !isAnswered)
      ? [...latest.values()].filter((goods) => matches(goods, text))
      : begun.map((goods) => latest.get(goods.id) ?? goods);
  const isEnd = isWhole || (isAnswered ? found.isEnd : text !== '');

  async function more() {
    setReading(true);
    const next = await read(text, begun.length).catch(() => undefined);
    setReading(false);
    if (!next) return;
    const before = isAnswered ? found.goods : [];
    setFound({ search: text, goods: [...before, ...next], isEnd: next.length < first.length });
  }

  return { known: [...latest.values()], shown, more: isEnd ? undefined : more, isReading };
}
