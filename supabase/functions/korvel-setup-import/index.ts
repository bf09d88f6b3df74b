import { callerClient, serviceClient } from '../_shared/clients.ts';
import { Refusal, serveActions, text } from '../_shared/http.ts';
import { addressOf } from '../_shared/limits.ts';
import { ask } from '../_shared/tills.ts';

/** The owner's part, with the owner's own rights. The refusals are sentences, which people read. */
async function askAsOwner(request: Request, procedure: string, given: object): Promise<unknown> {
  const { data, error } = await callerClient(request).rpc(procedure, given);
  if (!error) return data;
  // The caller's sign-in has run out, or there was none.
  if (/^PGRST30[12]/.test(error.code) || /^permission denied/.test(error.message)) {
    throw new Refusal('not_authenticated', 401);
  }
  if (/^(22|42501)/.test(error.code)) throw new Refusal(error.message, 403);
  throw new Error(error.message);
}

/** Takes what somebody has prepared for a shop, by a code of its owner's, and brings it before the owner. */
serveActions(async (body, request) => {
  const place = { p_business_id: text(body.businessId), p_branch_id: text(body.branchId) };
  const batch = { ...place, p_id: text(body.batchId) };
  const asOwner = (procedure: string, given: object) => askAsOwner(request, procedure, given);
  const sender = { p_code: text(body.token), p_sender: addressOf(request) };
  const decide = (p_is_approved: boolean) =>
    asOwner('korvel_decide_setup', { ...batch, p_is_approved, p_device_id: text(body.deviceId) || null });
  switch (body.action) {
    case 'open':
      return ask(serviceClient(), 'korvel_open_setup_code', sender);
    case 'stage':
      return ask(serviceClient(), 'korvel_send_setup', {
        ...sender,
        p_filename: text(body.sourceFilename),
        p_hash: text(body.sourceHash),
        p_rows: body.payload,
      });
    case 'create_grant':
      return {
        grant: await asOwner('korvel_create_setup_grant', {
          ...place,
          p_scopes: body.scopes,
          p_valid_minutes: body.validMinutes,
        }),
      };
    case 'list':
      return { batches: await asOwner('korvel_prepared_setups', place) };
    case 'review':
      return { rows: await asOwner('korvel_setup_rows', batch) };
    case 'approve':
      return { rows: await decide(true) };
    case 'reject':
      return { rejected: (await decide(false)) === null };
    case 'finish':
      await asOwner('korvel_finish_setup', { ...batch, p_result: body.result });
      return { finished: true };
    default:
      throw new Refusal('unknown_action');
  }
});
