import type { StoryContext } from '../story';
import type { Account } from './setUpBusiness';

/** An account made on some other device. Answers the tokens with which a link signs it in. */
export async function signUpElsewhere(cloud: StoryContext['cloud'], account: Account) {
  const answer = await fetch(`${cloud?.url}/auth/v1/signup`, {
    method: 'POST',
    headers: { apikey: cloud?.anonKey ?? '', 'content-type': 'application/json' },
    body: JSON.stringify(account),
  });
  const { access_token, refresh_token }: Record<string, string> = await answer.json();
  return new URLSearchParams({ access_token: access_token ?? '', refresh_token: refresh_token ?? '' });
}
