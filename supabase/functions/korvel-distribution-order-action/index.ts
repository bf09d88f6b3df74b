import { askAsCaller } from '../_shared/callers.ts';
import { serveActions, text } from '../_shared/http.ts';

/** The shop says how far a wholesale order is, and in the end what of it was delivered. */
serveActions((body, request) =>
  askAsCaller(request, 'korvel_distribution_order_action', {
    p_business_id: text(body.businessId),
    p_branch_id: text(body.branchId),
    p_order_id: text(body.orderId),
    p_action: text(body.action),
    p_status: text(body.status) || null,
    p_lines: Array.isArray(body.deliveredLines) ? body.deliveredLines : [],
    p_notes: text(body.notes) || null,
  }),
);
