import { visitorClient } from '../_shared/clients.ts';
import { Refusal, serveActions, text } from '../_shared/http.ts';
import { allowsResetCode, allowsResetMail } from '../_shared/limits.ts';

const WRONG_CODE = 'The code is invalid or has expired.';
const TOO_OFTEN = 'Too many codes were sent today. Use the one in the newest email, or try again tomorrow.';

/** Resets a password with a code that only the owner of the address receives. */
serveActions(async (body, request) => {
  const email = text(body.email).toLowerCase();
  if (!email) return { error: 'Enter your email.' };
  const visitor = visitorClient();

  if (body.action === 'request') {
    if (!(await allowsResetMail(email, request))) return { error: TOO_OFTEN };
    const { error } = await visitor.auth.resetPasswordForEmail(email);
    // Only an address with an account can have had a code a moment ago: that refusal would tell who has one.
    if (error && error.code !== 'over_email_send_rate_limit') return { error: error.message };
    return { requested: true };
  }

  if (body.action === 'verify') {
    const password = typeof body.password === 'string' ? body.password : '';
    if (password.length < 8) return { error: 'Choose a password with at least 8 characters.' };
    if (!(await allowsResetCode(email))) return { error: WRONG_CODE };
    const { error } = await visitor.auth.verifyOtp({ email, token: text(body.code), type: 'recovery' });
    if (error) return { error: WRONG_CODE };
    const { error: refusal } = await visitor.auth.updateUser({ password });
    // Everybody who was signed in before has to know the new password.
    await visitor.auth.signOut({ scope: 'global' });
    // If the new password is the old one, its owner can log in with it: that is no failure.
    return refusal && refusal.code !== 'same_password' ? { error: refusal.message } : { reset: true };
  }

  throw new Refusal('unknown_action');
});
