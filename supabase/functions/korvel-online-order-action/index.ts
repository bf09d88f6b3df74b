import { askAsCaller } from '../_shared/callers.ts';
import { serveActions, text } from '../_shared/http.ts';

/** The shop answers an online order, and says how far it is. */
serveActions((body, request) =>
  askAsCaller(request, 'korvel_online_order_action', {
    p_business_id: text(body.businessId),
    p_branch_id: text(body.branchId),
    p_order_id: text(body.orderId),
    p_action: text(body.action),
    p_status: text(body.status) || null,
  }),
);
