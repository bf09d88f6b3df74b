import type { FoodServicePaymentFlow } from '@/apps/korvel/offline/workspace/types';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { isEmailAddress } from '@/platform/values/isEmailAddress';

export interface BusinessDetails {
  fullName: string;
  businessName: string;
  country: string;
  currency: string;
  timezone: string;
  defaultBranchName: string;
}

export interface OwnerAccess {
  email: string;
  password: string;
  confirmPassword: string;
}

export type OnboardingField = keyof BusinessDetails | keyof OwnerAccess;
export type FieldErrors = Partial<Record<OnboardingField, string>>;

export function validateBusinessDetails(details: BusinessDetails, vertical: Edition): FieldErrors {
  const messages: Record<keyof BusinessDetails, string> = {
    fullName: "Enter the owner's name.",
    businessName: `Enter the ${vertical.businessLabel.toLowerCase()} name.`,
    country: 'Enter the country.',
    currency: 'Choose the currency.',
    timezone: 'Enter the time zone.',
    defaultBranchName: `Enter the first ${vertical.branchLabel.toLowerCase()} name.`,
  };
  const empty = Object.entries(messages).filter(([field]) => !details[field as keyof BusinessDetails].trim());
  return Object.fromEntries(empty);
}

function emailError(email: string): string | undefined {
  const address = email.trim().toLowerCase();
  if (!address) return 'Enter the email for this owner account.';
  return isEmailAddress(address) ? undefined : 'Enter a valid email address.';
}

function passwordError(password: string, isAddingBusiness: boolean): string | undefined {
  if (!password) {
    return isAddingBusiness
      ? 'Enter your owner password to add this business.'
      : 'Create a password for this account.';
  }
  if (password.length < 8) return 'Use at least 8 characters.';
  return /^[a-z0-9]+$/i.test(password) ? undefined : 'Use only letters and numbers — no symbols or spaces.';
}

export function validateOwnerAccess(access: OwnerAccess, isAddingBusiness: boolean): FieldErrors {
  const errors = {
    email: emailError(access.email),
    password: passwordError(access.password, isAddingBusiness),
    confirmPassword: access.confirmPassword === access.password ? undefined : 'Passwords do not match.',
  };
  return Object.fromEntries(Object.entries(errors).filter(([, message]) => message));
}

export interface PaymentFlowOption {
  key: FoodServicePaymentFlow;
  title: string;
  description: string;
  options: readonly string[];
}

export const PAYMENT_FLOW_OPTIONS: readonly PaymentFlowOption[] = [
  {
    key: 'pay_as_ordered',
    title: 'Pay as you order',
    description: 'Customers pay at the counter before their order is prepared.',
    options: ['Fast counter', 'Take-out', 'No open bills'],
  },
  {
    key: 'pay_on_bill_out',
    title: 'Pay after eating',
    description: 'Orders stay on an open bill until the table asks for it.',
    options: ['Table service', 'Add orders anytime', 'Bill out at the end'],
  },
];

/** The usual way to pay in this vertical; none where orders are not cooked. */
export const usualPaymentFlow = ({ food }: Edition): FoodServicePaymentFlow | undefined => food?.flow;
