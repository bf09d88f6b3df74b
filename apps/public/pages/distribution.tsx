/** @jsxImportSource preact */
import { useState } from 'preact/hooks';
import type { BillTerms } from '@/apps/korvel/offline/pos/cartTotals';
import { sumsOfWholesale, totalsOfOrder } from '@/apps/korvel/offline/storefront/shopSums';
import { Closed, type ClosedBranch } from '@/apps/public/kit/Closed';
import { Button, Field, Notice, Sheet, useWork } from '@/apps/public/kit/controls';
import { Head, linkOfShop, Nothing, Opening, open, type Shop, useLoaded } from '@/apps/public/kit/Page';
import { say } from '@/apps/public/kit/say';
import { type CaseTerms, canOrder, lessOf, moreOf } from '@/apps/public/shop/caseQuantities';
import {
  CartBar,
  CartLines,
  GoodsCard,
  type Listing,
  Search,
  Stepper,
  sumOf,
  Total,
} from '@/apps/public/shop/Goods';
import { OrderCard, OrdersAlone, OwnOrders, ShopContact } from '@/apps/public/shop/OwnOrders';
import { type OwnOrder, ordering, reasonOf, registerStoreOwner } from '@/apps/public/shop/ordering';
import { type CheckoutProps, useCheckout, useOrders } from '@/apps/public/shop/useOrders';
import { useShelf } from '@/apps/public/shop/useShelf';

interface Product extends Listing, CaseTerms {
  wholesalePrice: number;
  stockOnHand: number | null;
}

interface PublicDistributionCatalogue extends Shop {
  displayName: string;
  links?: readonly string[];
  description: string | null;
  contactPhone: string | null;
  pickupAddress?: string | null;
  isOpen: boolean;
  allowOptionalRegistration: boolean;
  /** The first ones of them. */
  products: Product[];
  chosen: Product[];
  total: number;
  /** The terms that a sale goes by; absent while the cloud runs an older version. */
  terms?: BillTerms;
}

interface DistributionOrder extends OwnOrder {
  businessName: string;
  requestedSubtotal: number;
  deliveredSubtotal: number | null;
  terms?: BillTerms;
  lines: Array<{
    id: string;
    productName: string;
    requestedQuantity: number;
    requestedUnitPrice: number;
    unit?: string | null;
  }>;
  /** Null until it was counted. */
  delivered?: Array<{
    productName: string;
    quantity: number;
    unitPrice: number;
    unit?: string | null;
  }> | null;
}

const slug = linkOfShop();
const orders = ordering<DistributionOrder>('distribution', slug);

function PublicDistributionStore() {
  const {
    value: store,
    again,
    retry,
  } = useLoaded(orders.catalog<PublicDistributionCatalogue | ClosedBranch>);
  if (store === undefined) return <Opening text={say('Opening Distribution Store…')} />;
  if (store && 'isClosed' in store)
    return (
      <Closed branch={store} path="/korvel/distribution">
        <OrdersAlone orders={orders} cardOf={cardOf} shop={store} />
      </Closed>
    );
  if (store) return <Store store={store} again={again} />;
  return (
    <Nothing
      title={say('Distribution Store unavailable')}
      text={say('Check your connection, or ask the shop for its link.')}
      onRetry={retry}
    >
      <OrdersAlone orders={orders} cardOf={cardOf} />
    </Nothing>
  );
}

function cardOf(order: DistributionOrder, place: number) {
  const { requestedSubtotal: subtotal, terms, delivered } = order;
  return (
    <OrderCard
      key={order.id}
      eyebrow={place === 0 ? `${say('LATEST ADVANCE ORDER')} · ${order.orderNumber}` : undefined}
      order={order}
      sums={{ subtotal, terms }}
      due={sumsOfWholesale(order)}
      about={[order.businessName]}
      lines={order.lines.map((line) => ({
        id: line.id,
        title: line.productName,
        quantity: line.requestedQuantity,
        price: line.requestedUnitPrice,
        unit: line.unit,
      }))}
    >
      {delivered ? (
        <details open>
          <summary>{say('What was delivered')}</summary>
          <CartLines
            lines={delivered.map(({ productName: title, quantity, unitPrice: price, unit }, place) => ({
              id: String(place),
              title,
              quantity,
              price,
              unit,
            }))}
          />
          <Total label={say('Delivered total')} of={sumsOfWholesale(order)} />
        </details>
      ) : null}
    </OrderCard>
  );
}

function stockText({ stockOnHand, availableToOrder, allowPreorder }: Product): string {
  const count = stockOnHand ?? availableToOrder;
  if (count > 0) return say('{count} in stock', { count });
  return allowPreorder ? say('Preorder / special order') : say('Out of stock');
}

function Store({ store, again }: { store: PublicDistributionCatalogue; again: () => Promise<unknown> }) {
  const { cart, keep, own, refresh, ordered } = useOrders(orders);
  const [message, setMessage] = useState('');
  const [isOpen, setOpen] = useState(false);
  const pass = orders.known().find(({ publicPassToken }) => publicPassToken)?.publicPassToken;
  const [search, setSearch] = useState('');
  const { working, work } = useWork();

  const shelf = useShelf({
    first: store.products,
    chosen: store.chosen,
    total: store.total,
    search,
    read: orders.goods<Product>,
  });
  const lines = shelf.known.flatMap((product) => {
    const { id, title, wholesalePrice: price, unit, allowPreorder, availableToOrder } = product;
    const quantity = Math.min(cart[id] ?? 0, allowPreorder ? Infinity : availableToOrder);
    return quantity > 0 && canOrder(product) ? [{ id, title, price, unit, quantity }] : [];
  });
  const quantities = Object.fromEntries(lines.map(({ id, quantity }) => [id, quantity]));
  const register = () =>
    work('register', async () => {
      try {
        await registerStoreOwner(orders);
        setMessage(
          say(
            'Registered as a Store Owner customer. Your premium customer card now includes the Distribution Store.',
          ),
        );
      } catch (error) {
        setMessage(say(reasonOf(error, 'Registration failed.')));
      }
    });

  return (
    <>
      <Head shop={store} title={store.displayName}>
        <p>{say('Distribution Store · public advance ordering')}</p>
        {pass ? <span class="badge">{say('STORE OWNER')}</span> : null}
      </Head>
      <main>
        <section class="card">
          <p class="eyebrow">{say('ORDER BEFORE THE DELIVERY TRUCK ARRIVES')}</p>
          <p>
            {store.description ||
              say(
                'See available wholesale items, submit your order in advance, and reconcile the final delivered quantities on delivery.',
              )}
          </p>
        </section>
        {store.isOpen ? null : <Notice bad text={say('This shop takes no orders right now.')} />}
        <OwnOrders own={own} refresh={refresh} cardOf={cardOf} shop={store} />
        {own.length > 0 && store.allowOptionalRegistration && !pass ? (
          <Button
            label={say('Register as Store Owner customer (optional)')}
            busyLabel={say('Registering…')}
            busy={working === 'register'}
            onPress={register}
          />
        ) : null}
        {pass ? (
          <a class="button main" href={`/korvel/loyalty-check?pass=${encodeURIComponent(pass)}&welcome=1`}>
            {say('Open premium Store Owner card')}
          </a>
        ) : null}
        <Notice text={message} />
        <Search hint={say('Search distributor catalogue')} value={search} onChange={setSearch} />
        <ul class="grid">
          {shelf.shown.map((product) => {
            const { id, title, minimumQuantity: minimum, orderMultiple: multiple } = product;
            const quantity = quantities[id] ?? 0;
            const isThere = (product.stockOnHand ?? product.availableToOrder) > 0;
            return (
              <GoodsCard
                key={id}
                store="distribution"
                listing={product}
                price={product.wholesalePrice}
                terms={say('Min {minimum} · multiple {multiple}', { minimum, multiple })}
                stock={stockText(product)}
                sign="📦"
              >
                <Stepper
                  title={title}
                  quantity={quantity}
                  addLabel={!isThere && product.allowPreorder ? say('Preorder') : say('Add')}
                  canAdd={canOrder(product) && store.isOpen}
                  canAddMore={moreOf(product, quantity) > quantity}
                  onLess={() => keep(id, lessOf(product, quantity))}
                  onMore={() => keep(id, moreOf(product, quantity))}
                />
              </GoodsCard>
            );
          })}
        </ul>
        {shelf.more ? <Button label={say('Show more')} busy={shelf.isReading} onPress={shelf.more} /> : null}
        {own.length === 0 ? <ShopContact {...store} /> : null}
      </main>
      {lines.length > 0 ? (
        <CartBar
          label={say('Review advance order')}
          about={
            lines.length === 1 ? say('1 product line') : say('{count} product lines', { count: lines.length })
          }
          total={totalsOfOrder({ subtotal: sumOf(lines), terms: store.terms }).total}
          onPress={() => setOpen(true)}
        />
      ) : null}
      {isOpen && lines.length > 0 ? (
        <Checkout
          terms={store.terms}
          lines={lines}
          onClose={() => setOpen(false)}
          again={again}
          onOrdered={(made) => {
            setOpen(false);
            setMessage(
              ordered(
                made,
                say(
                  'Advance order submitted. The original request is preserved; delivered quantities can be reconciled later.',
                ),
              ),
            );
          }}
        />
      ) : null}
    </>
  );
}

const nobody = {
  customerName: '',
  businessName: '',
  customerPhone: '',
  customerEmail: '',
  deliveryAddress: '',
  deliveryNotes: '',
};

function Checkout({ terms, ...props }: CheckoutProps<DistributionOrder> & { terms?: BillTerms }) {
  const { lines, onClose } = props;
  const { who, field, fault, working, send } = useCheckout(orders, props, nobody);
  const total = sumOf(lines);
  const isComplete =
    who.customerName.trim().length >= 2 &&
    who.businessName.trim().length >= 2 &&
    who.customerPhone.replace(/\D/g, '').length >= 7 &&
    who.deliveryAddress.trim().length >= 8;
  const submit = () =>
    send(
      isComplete
        ? ''
        : say('Enter your name, business name, valid phone number, and complete delivery address.'),
      { ...who, total, terms },
      'Connect to submit the distributor order.',
      'Order not submitted.',
    );
  return (
    <Sheet
      title={say('Distributor checkout')}
      subtitle={say(
        'No registration required. Details are collected only to process and deliver this order.',
      )}
      onClose={onClose}
    >
      <Field label={say('Contact person')} autocomplete="name" {...field('customerName')} />
      <Field label={say('Business / store name')} autocomplete="organization" {...field('businessName')} />
      <Field label={say('Phone number')} type="tel" autocomplete="tel" {...field('customerPhone')} />
      <Field
        label={say('Email (optional)')}
        type="email"
        autocapitalize="off"
        autocomplete="email"
        {...field('customerEmail')}
      />
      <Field
        label={say('Complete delivery address')}
        rows={2}
        autocomplete="street-address"
        {...field('deliveryAddress')}
      />
      <Field label={say('Delivery notes (optional)')} rows={2} {...field('deliveryNotes')} />
      <CartLines lines={lines} />
      <Total label={say('Requested total')} of={{ subtotal: total, terms }} />
      <p class="muted">
        {say(
          'The final delivery may add, remove, substitute, or change quantities. The original order remains visible for audit and the delivered total is recorded separately.',
        )}
      </p>
      <Notice text={fault} bad />
      <Button
        main
        label={say('Submit advance order')}
        busyLabel={say('Submitting…')}
        busy={working === 'submit'}
        onPress={submit}
      />
    </Sheet>
  );
}

open(PublicDistributionStore);
