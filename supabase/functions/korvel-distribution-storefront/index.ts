import { serveStorefront } from '../_shared/storefront.ts';

serveStorefront('korvel_distribution_storefront');
