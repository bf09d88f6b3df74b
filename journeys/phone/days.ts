import type { Phone } from './phone';

/** A list of what somebody does between opening the app and ending it. */
export interface Day {
  name: string;
  /** Days on the same phone find what the days before have left there. */
  phone: string;
  alsoOnIphone?: boolean;
  /** The address that opened the app. */
  link?: string;
  live(phone: Phone): Promise<void>;
}

async function setUpCafe(phone: Phone, name: string) {
  await phone.press('English');
  await phone.press('Choose Pondro');
  await phone.press('Continue');
  await phone.type('Your name', 'Ana Cruz');
  await phone.type('Cafe name', name);
}

const account = { email: 'ana@kape.test', password: 'Barako2026' };

export const days: Day[] = [
  {
    name: 'A link opens the phone’s app, and an owner sets up her café there',
    phone: 'ana',
    alsoOnIphone: true,
    link: 'korvel://korvel/onboarding',
    async live(phone) {
      await setUpCafe(phone, 'Kape ni Ana');
      await phone.press('Create my business');
      await phone.see('Owner · Main Branch');
    },
  },
  {
    name: 'The phone’s app finds the café again after a restart',
    phone: 'ana',
    alsoOnIphone: true,
    async live(phone) {
      await phone.see('Kape ni Ana');
    },
  },
  {
    name: 'The phone’s app makes an account, and brings the business to the cloud',
    phone: 'ben',
    link: 'korvel://korvel/onboarding',
    async live(phone) {
      await setUpCafe(phone, 'Kape ni Ben');
      await phone.press('With an email and password');
      await phone.press('Continue');
      await phone.type('Email', account.email);
      await phone.type('Password', account.password);
      await phone.type('Password again', account.password);
      await phone.press('Create my business');
      await phone.see('Owner · Main Branch');
      await phone.sent(/POST .*\/rest\/v1\/.*Kape ni Ben/);
    },
  },
  {
    name: 'An owner signs in on Google’s page, and comes back to the phone’s app under a hashed secret',
    phone: 'carla',
    link: 'korvel://korvel/onboarding',
    async live(phone) {
      await setUpCafe(phone, 'Kape ni Carla');
      await phone.press('With an email and password');
      await phone.press('Continue');
      await phone.press('Continue with Google instead');
      await phone.sent(/^OPEN .*code_challenge=[\w-]{43}&code_challenge_method=s256/);
      await phone.see('Owner · Main Branch');
    },
  },
];
