import { getBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { validateBusinessDetails, validateOwnerAccess } from './onboardingRules';

test('an empty detail is asked for in the words of the business', () => {
  const details = {
    fullName: 'Ana',
    businessName: ' ',
    country: 'Philippines',
    currency: 'PHP',
    timezone: '',
    defaultBranchName: '',
  };
  expect(validateBusinessDetails(details, getBusinessVertical('clinic'))).toEqual({
    businessName: 'Enter the clinic name.',
    timezone: 'Enter the time zone.',
    defaultBranchName: 'Enter the first clinic location name.',
  });
});

test.each([
  ['ana@example.ph', 'maganda1', 'maganda1', {}],
  ['ana@example', 'maganda1', 'maganda1', { email: 'Enter a valid email address.' }],
  [
    'ana@example.ph',
    'magan-da1',
    'magan-da1',
    { password: 'Use only letters and numbers — no symbols or spaces.' },
  ],
  ['ana@example.ph', 'magand1', 'magand1', { password: 'Use at least 8 characters.' }],
  ['ana@example.ph', 'maganda1', 'maganda2', { confirmPassword: 'Passwords do not match.' }],
  [
    '',
    '',
    '',
    { email: 'Enter the email for this owner account.', password: 'Create a password for this account.' },
  ],
])('e-mail %j with %j and %j', (email, password, confirmPassword, errors) => {
  expect(validateOwnerAccess({ email, password, confirmPassword }, false)).toEqual(errors);
});
