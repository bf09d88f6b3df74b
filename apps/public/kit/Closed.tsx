/** @jsxImportSource preact */
import type { ComponentChildren } from 'preact';
import { Head, type Shop } from './Page';
import { say } from './say';

/** A branch that does business no more, and where its customers can go. */
export interface ClosedBranch extends Shop {
  businessName: string;
  /** The name of the branch. */
  displayName: string;
  isClosed: true;
  links?: readonly string[];
  /** The phone number of the business, which goes on. */
  contactPhone?: string | null;
  openShop: { slug: string; displayName: string } | null;
}

interface ClosedProps {
  branch: ClosedBranch;
  /** The path before the link of the shop that is open. */
  path?: string;
  children?: ComponentChildren;
}

export const Closed = ({ branch, path = '/korvel/shop', children }: ClosedProps) => (
  <>
    <Head shop={branch} title={branch.businessName}>
      <p>{branch.displayName}</p>
    </Head>
    <main>
      <section class="card center">
        <h2>{say('This branch has closed.')}</h2>
        {branch.openShop ? (
          <a class="button main" href={`${path}/${branch.openShop.slug}`}>
            {say('Order from {store}', { store: branch.openShop.displayName })}
          </a>
        ) : null}
      </section>
      {children}
    </main>
  </>
);
