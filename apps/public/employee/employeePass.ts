/*
 * Reads an employee's public ID by the link's token and, with a PIN as well, the portal view with
 * payslips, attendance and leave. Both PIN calls go through one helper, which turns refusals into
 * sentences for the reader, and both send an id that is kept on this phone. The plain ID lookup
 * goes round that helper, so its errors arrive as the cloud module throws them.
 */
import { newPass } from '@/apps/public/card/customerCard';
import { askCloud, NoAnswer, Refused } from '@/apps/public/kit/cloud';
import { recall, remember } from '@/apps/public/kit/memory';

// Employees see this of themselves: their ID with the link alone, pay, hours and leave with their PIN.

export interface EmployeePublicPassLookup {
  business_name: string;
  business_vertical?: string;
  branch_name: string;
  employee_name: string;
  employee_number: string | null;
  position_label: string | null;
  photo_url: string | null;
  pin_configured: boolean;
}

export interface Payslip {
  id: string;
  from: string;
  to: string;
  net: number;
  lines: Array<{ label: string; date: string | null; amount: number; is_deduction: boolean }>;
}

export interface LeaveRequest {
  id: string;
  leave_type_name: string | null;
  from_date: string;
  to_date: string;
  days: number;
  status: string;
}

export interface EmployeePortalView {
  identity: {
    full_name: string;
    phone?: string;
    email?: string;
    address?: string;
    birthday?: string;
    emergency_contact_name?: string;
    emergency_contact_phone?: string;
  };
  attendance: Array<{ date: string; status: string; time_in: string | null; time_out: string | null }>;
  payslips: Payslip[];
  loan_balance: number;
  /** Null for whoever was granted none. */
  paid_leave_left: number | null;
  leave_types: Array<{ id: string; name: string; paid: boolean; allowance_days: number | null }>;
  leave_requests: LeaveRequest[];
}

/**
 * Looked up by the whole message: a code with other text around it finds no sentence here.
 */
const REFUSALS: Readonly<Record<string, string>> = {
  employee_pin_invalid: 'That employee PIN is not correct.',
  employee_pin_temporarily_locked: 'Too many attempts. Try again in 15 minutes or ask HR to reset the PIN.',
  employee_pin_locked_today:
    'Too many wrong PINs came in today. Use the phone that you used before, or ask HR for a new PIN.',
  you_do_not_work_on_these_days: 'You do not work on these days.',
  too_many_requests_wait_for_an_answer: 'Too many requests wait for an answer.',
  this_kind_of_leave_is_no_longer_there: 'This kind of leave is no longer there.',
  the_last_day_of_leave_is_before_the_first: 'The last day of leave is before the first.',
  employee_pass_unavailable: 'This employee ID is unavailable. Ask the owner to regenerate it.',
};

async function ask<Answer>(procedure: string, parameters: object): Promise<Answer> {
  try {
    const answer = await askCloud<(Answer & { code?: string }) | null>(procedure, parameters);
    // A refusal can also come as an ordinary answer that carries a code. Thrown here, it lands in
    // the catch below and gets its sentence like the others.
    if (answer?.code) throw new Refused(answer.code);
    return answer as Answer;
  } catch (error) {
    // A lost answer becomes a Refused too, so this helper rejects with a single class of error.
    if (error instanceof NoAnswer) throw new Refused('Check your connection.');
    const { message } = error as Error;
    // An unlisted code such as shift_not_found is shown as "shift not found"; only an empty
    // message falls through to the last sentence.
    throw new Refused(
      REFUSALS[message] ?? (message.replaceAll('_', ' ') || 'Leave request was not submitted.'),
    );
  }
}

export const lookUpEmployee = (token: string): Promise<EmployeePublicPassLookup | null> =>
  askCloud('korvel_public_employee_pass_lookup', { p_public_token: token });

const DEVICE_KEY = 'korvel.employee.device';

/**
 * Answers the id by which this phone is known once the PIN was right on it: strangers who guess keep it out
 * no more.
 */
function device(): string {
  // The kept id is used again, so unlocking and asking for leave name the same phone; a new one is
  // made only when none is found.
  const id = recall<{ id: string }>(DEVICE_KEY)?.id ?? newPass();
  remember(DEVICE_KEY, { id });
  return id;
}

export const unlock = (token: string, pin: string): Promise<EmployeePortalView> =>
  ask('korvel_employee_portal_unlock', { p_public_token: token, p_pin: pin, p_device: device() });

export async function askForLeave(
  token: string,
  pin: string,
  leave: { typeId: string; from: string; to: string; reason: string },
): Promise<EmployeePortalView> {
  await ask('korvel_employee_portal_request_leave', {
    p_public_token: token,
    p_pin: pin,
    p_device: device(),
    p_leave_type_id: leave.typeId,
    p_starts_at: leave.from,
    p_ends_at: leave.to,
    p_reason: leave.reason.trim() || null,
  });
  // Reached only when the request was not refused. The view is fetched afresh, and a failure here
  // does not undo the request.
  return unlock(token, pin);
}
