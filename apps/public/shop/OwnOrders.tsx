/** @jsxImportSource preact */
import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { type OrderSums, totalsOfOrder } from '@/apps/korvel/offline/storefront/shopSums';
import { Button, Notice, useWork } from '@/apps/public/kit/controls';
import { say } from '@/apps/public/kit/say';
import { formatPeso } from '@/platform/values/money';
import { type CartLine, CartLines, statusText, Total } from './Goods';
import { type OwnOrder, reasonOf } from './ordering';
import { type Orders, useOrders } from './useOrders';

interface OrderCardProps {
  eyebrow?: string;
  order: OwnOrder;
  /** The sums as they were ordered. */
  sums: OrderSums;
  /** The sums by now, where they are others. */
  due?: OrderSums;
  /** Facts that stand beside the order's sum. */
  about: ReadonlyArray<string | null | false>;
  lines: readonly CartLine[];
  children?: ComponentChildren;
}

/** How far an order is, what is in it, and what it comes to. */
export const OrderCard = ({ eyebrow, order, sums, due = sums, about, lines, children }: OrderCardProps) => (
  <section class="card">
    <div>
      <p class="eyebrow">{eyebrow ?? say('Your order {number}', { number: order.orderNumber })}</p>
      <h2>{statusText(order.status)}</h2>
      <p class="muted">{[formatPeso(totalsOfOrder(due).total), ...about].filter(Boolean).join(' · ')}</p>
    </div>
    <details>
      <summary>{say('What you ordered')}</summary>
      <CartLines lines={lines} />
      <Total label={say('Total')} of={sums} />
    </details>
    {children}
  </section>
);

interface OwnOrdersProps<Order extends OwnOrder> {
  own: readonly Order[];
  refresh: () => Promise<unknown>;
  /** The newest has the place 0. */
  cardOf: (order: Order, place: number) => ComponentChildren;
  shop?: ShopContactProps;
}

/** All that somebody still waits for or has to pay, and whom to ask about it. */
export function OwnOrders<Order extends OwnOrder>({ own, refresh, cardOf, shop }: OwnOrdersProps<Order>) {
  const [fault, setFault] = useState('');
  const { working, work } = useWork();
  if (own.length === 0) return null;
  const look = () =>
    work('refresh', async () => {
      try {
        await refresh();
        setFault('');
      } catch (error) {
        setFault(say(reasonOf(error, 'Order status unavailable.', 'Connect to refresh this order.')));
      }
    });
  return (
    <>
      {own.map(cardOf)}
      <Notice text={fault} bad />
      <Button label={say('Refresh')} busy={working === 'refresh'} onPress={look} />
      {shop ? <ShopContact {...shop} /> : null}
    </>
  );
}

interface ShopContactProps {
  contactPhone?: string | null;
  pickupAddress?: string | null;
}

export const ShopContact = ({ contactPhone, pickupAddress }: ShopContactProps) => (
  <>
    {pickupAddress ? <p class="muted">{say('The shop is at {place}', { place: pickupAddress })}</p> : null}
    {contactPhone ? (
      <a class="button" href={`tel:${contactPhone.replace(/[^\d+]/g, '')}`}>
        {say('Call the shop: {phone}', { phone: contactPhone })}
      </a>
    ) : null}
  </>
);

interface OrdersAloneProps<Order extends OwnOrder> extends Pick<OwnOrdersProps<Order>, 'cardOf' | 'shop'> {
  orders: Orders<Order>;
}

/** Shows customers what they have ordered, also where the shop is not open. */
export function OrdersAlone<Order extends OwnOrder>({ orders, ...shown }: OrdersAloneProps<Order>) {
  const { own, refresh } = useOrders(orders);
  return <OwnOrders own={own} refresh={refresh} {...shown} />;
}
