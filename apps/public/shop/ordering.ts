import { askStore, NoAnswer, Refused, type StoreKind } from '@/apps/public/kit/cloud';
import { recall, remember } from '@/apps/public/kit/memory';
import { fnv1a } from '@/platform/values/fnv1a';

/** How many of each listing, by its id. */
export type Cart = Readonly<Record<string, number>>;

export interface Known {
  orderId: string;
  accessToken: string;
  /** The pass of a store owner who has registered after the order. */
  publicPassToken?: string;
}

interface Attempt {
  idempotencyKey: string;
  accessToken: string;
  content: string;
  /** All that lay in the cart as it was sent. */
  cart?: Cart;
}

/** The reason for which a store refuses: goods that others have bought, or prices that were changed. */
interface Refusal {
  error?: string;
  short?: object;
  isChanged?: boolean;
}

export class Changed extends Refused {}

/** Something was added to an order whose answer had got lost: that one stands, and isn't ordered once more with what came to it. */
export class SentBefore<Order> extends Error {
  constructor(readonly order: Order) {
    super();
  }
}

/** Makes the key to an order: whoever holds it reads the order, so nobody may guess it. */
function newToken(): string {
  const letters = () =>
    Array.from(crypto.getRandomValues(new Uint32Array(11)), (number) => (number % 36).toString(36)).join('');
  return [Date.now().toString(36), letters(), letters(), letters()].join('-');
}

async function ask<Answer>(store: StoreKind, request: object): Promise<Answer> {
  const answer = await askStore<Answer & Refusal>(store, request);
  if (answer.short || answer.isChanged) throw new Changed(answer.error);
  if (answer.error) throw new Refused(answer.error);
  return answer;
}

/** An order of either store, as its cloud tells of it. */
export interface OwnOrder {
  id: string;
  orderNumber: string;
  status: string;
  submittedAt: string;
}

/** Nobody does anything more for it. */
export const isOver = ({ status }: OwnOrder): boolean =>
  ['completed', 'reconciled', 'rejected', 'cancelled', 'refunded'].includes(status);

const MOST_KNOWN = 10;
/** So long somebody may still ask what became of it. */
const A_WEEK_MS = 7 * 24 * 60 * 60 * 1000;

const isKnown = (own: unknown): own is Known =>
  typeof own === 'object' && own !== null && 'orderId' in own && 'accessToken' in own;

/** Keeps what a customer orders in one store, as far as this browser remembers it. */
export function ordering<Order extends OwnOrder>(store: StoreKind, slug: string) {
  const keyOf = (link: string) =>
    `korvel.${store === 'online' ? 'online.customer-order' : 'distribution.order'}.${link}`;
  const orderKey = keyOf(slug);
  /** The shop may have had another when somebody ordered there. */
  let links: readonly string[] = [slug];
  const attemptKey = `${orderKey}.attempt`;
  const cartKey = `${orderKey}.cart`;
  const statusOf = async (own: object) =>
    (await ask<{ order: Order | null }>(store, { action: 'order_status', ...own })).order;

  /** The newest first. A page of before kept the last one by itself. */
  const knownUnder = (link: string): Known[] => [recall<Known | Known[]>(keyOf(link))].flat().filter(isKnown);
  const known = () => links.flatMap(knownUnder);

  function lastAttempt(): Attempt | undefined {
    const last = recall<Attempt>(attemptKey);
    return last?.idempotencyKey && last.accessToken ? (last as Attempt) : undefined;
  }

  function keepKnown(own: Known): void {
    const others = knownUnder(slug).filter(({ orderId }) => orderId !== own.orderId);
    remember(orderKey, [own, ...others].slice(0, MOST_KNOWN));
  }

  const readCart = (): Cart =>
    Object.fromEntries(
      Object.entries(recall<Cart>(cartKey) ?? {}).filter((line): line is [string, number] =>
        Number.isInteger(line[1]),
      ),
    );

  /** Notes an order that stands. What was put into the cart since then stays there. */
  function stands(order: Order, accessToken: string): Order {
    if (!known().some(({ orderId }) => orderId === order.id)) keepKnown({ orderId: order.id, accessToken });
    const sent = lastAttempt()?.cart;
    const rest = Object.entries(sent ? readCart() : {}).flatMap(([id, quantity]) => {
      const more = quantity - (sent?.[id] ?? 0);
      return more > 0 ? [[id, more] as const] : [];
    });
    remember(attemptKey, undefined);
    remember(cartKey, rest.length > 0 ? Object.fromEntries(rest) : undefined);
    return order;
  }

  /** An order that was sent as the line broke may stand: then there is nothing left to send. */
  async function findLost(): Promise<Order | null> {
    const attempt = lastAttempt();
    if (!attempt) return null;
    const { idempotencyKey, accessToken } = attempt;
    const order = await statusOf({ idempotencyKey, accessToken });
    return order && stands(order, accessToken);
  }

  return {
    known,
    keepKnown,

    async catalog<Catalogue extends { links?: readonly string[] }>(): Promise<Catalogue | null> {
      if (!slug) return null;
      const answer = await askStore<{ store?: Catalogue; error?: string }>(store, {
        action: 'catalog',
        slug,
        chosen: Object.keys(recall<object>(cartKey) ?? {}),
      });
      links = [...new Set([slug, ...(answer.store?.links ?? [])])];
      return answer.store ?? null;
    },

    /** Reads the goods that follow in the shop, or among what is searched for. */
    async goods<Goods>(search: string, after: number): Promise<readonly Goods[]> {
      const request = { action: 'goods', slug, search, after };
      return (await ask<{ publications?: Goods[] }>(store, request)).publications ?? [];
    },

    findLost,

    /** The newest first: what is still to come or to be paid, and what became of the last ones. */
    async standing(): Promise<Order[]> {
      const read = await Promise.all(
        known().map(({ orderId, accessToken }) => statusOf({ orderId, accessToken })),
      );
      return read
        .filter((order) => order !== null)
        .sort((a, b) => b.submittedAt.localeCompare(a.submittedAt))
        .filter(
          (order, place) =>
            place === 0 || !isOver(order) || Date.now() - Date.parse(order.submittedAt) < A_WEEK_MS,
        );
    },

    /** One key and one token until the order stands or changes: an answer that got lost orders nothing twice. */
    async submit(order: object): Promise<Order> {
      const content = String(fnv1a(JSON.stringify(order)));
      const before = lastAttempt();
      const earlier = before && before.content !== content ? await findLost() : null;
      if (earlier) throw new SentBefore(earlier);
      const prefix = store === 'online' ? 'web' : 'distribution-web';
      const attempt =
        before?.content === content
          ? before
          : {
              content,
              idempotencyKey: `${prefix}:${slug}:${Date.now()}:${newToken().slice(-8)}`,
              accessToken: newToken(),
              cart: readCart(),
            };
      remember(attemptKey, attempt);
      const { idempotencyKey, accessToken } = attempt;
      const request = { action: 'submit_order', slug, idempotencyKey, accessToken, ...order };
      const answer = await ask<{ order?: Order & { accessToken?: string } }>(store, request);
      if (!answer.order) throw new Refused('The order was not created.');
      return stands(answer.order, answer.order.accessToken || accessToken);
    },

    cart: readCart,
    keepCart: (cart: Cart) => remember(cartKey, cart),
  };
}

/** Has the last order's customer known as a store owner, and remembers the key to their card. */
export async function registerStoreOwner(
  orders: Pick<ReturnType<typeof ordering>, 'known' | 'keepKnown'>,
): Promise<void> {
  const [own] = orders.known();
  const { publicPassToken } = await ask<{ publicPassToken?: string }>('distribution', {
    action: 'register_store_owner',
    ...own,
  });
  if (!own || !publicPassToken) {
    throw new Refused('The Store Owner customer was saved, but the customer-pass link was not created.');
  }
  orders.keepKnown({ ...own, publicPassToken });
}

/** The sentences with which the stores refuse. Anything else is a fault, and nothing to read. */
const REFUSALS = new Set([
  'Choose how you will pay.',
  'Choose what you want to order.',
  'Enter the complete delivery address.',
  'Enter your name and a valid phone number.',
  'Enter your name, business name, valid phone number, and complete delivery address.',
  'Some of it has just been sold. Please check your order.',
  'The order was not created.',
  'The prices have changed. Please check your order.',
  'The Store Owner customer was saved, but the customer-pass link was not created.',
  'This is less than the shop delivers or packs. Please add something.',
  'This branch has closed.',
  'This order is too long.',
  'This shop takes no orders right now.',
  'This store has not enabled an order fulfilment method.',
  'Too many orders came from your connection. Please call the shop.',
]);

/** Answers what the customer reads when something was not done; `unanswered` where nobody said why. */
export function reasonOf(error: unknown, otherwise: string, unanswered = otherwise): string {
  if (error instanceof NoAnswer) return unanswered;
  const { message } = error as Error;
  return REFUSALS.has(message) ? message : otherwise;
}
