import { serveStorefront } from '../_shared/storefront.ts';

serveStorefront('korvel_online_storefront');
