import { Refusal, serveActions, text } from '../_shared/http.ts';
import { askAsCaller, followPairing } from '../_shared/pairing.ts';

interface Opened {
  pairing_id: string;
  pairing_token: string;
  expires_at: string;
  status: string;
}

type Kind = 'owner_pos' | 'owner_monitor' | 'branch_install';

async function create(body: Record<string, unknown>, request: Request, kind: Kind) {
  const branch = {
    branchName: text(body.installBranchName),
    businessName: text(body.installBusinessName),
    businessVertical: text(body.installBusinessVertical) || undefined,
  };
  const opened = await askAsCaller<Opened>(request, 'korvel_create_owner_pairing', {
    p_business_id: text(body.businessId),
    p_branch_id: text(body.branchId),
    p_kind: kind,
    p_new_branch: kind === 'branch_install' ? branch : null,
  });
  const path = kind === 'branch_install' ? 'branch-connect' : 'owner-connect';
  const purpose = kind === 'owner_monitor' ? '&purpose=monitor' : '';
  return {
    pairingId: opened.pairing_id,
    status: opened.status,
    expiresAt: opened.expires_at,
    qrValue: `${text(body.origin)}/korvel/${path}?pair=${opened.pairing_token}${purpose}`,
    ...(kind === 'branch_install' && branch),
  };
}

/** Opens the owner's account on one more device, or a new branch on its own. */
serveActions(async (body, request) => {
  if (body.action === 'create') {
    return create(body, request, body.purpose === 'monitor' ? 'owner_monitor' : 'owner_pos');
  }
  if (body.action === 'create_branch_install') return create(body, request, 'branch_install');
  const answer = followPairing(body, request);
  if (!answer) throw new Refusal('unknown_action');
  return answer;
});
