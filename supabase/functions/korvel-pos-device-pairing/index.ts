import { Refusal, serveActions } from '../_shared/http.ts';
import { followPairing } from '../_shared/pairing.ts';

/** Connects a device to one seat of a branch. */
serveActions(async (body, request) => {
  const answer = followPairing(body, request);
  if (!answer) throw new Refusal('unknown_action');
  return answer;
});
