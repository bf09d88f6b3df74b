import { askAsCaller } from '../_shared/callers.ts';
import { serveActions } from '../_shared/http.ts';

/** Books who brings an order of either shop. */
serveActions((body, request) => askAsCaller(request, 'korvel_book_courier', { p_booking: body }));
