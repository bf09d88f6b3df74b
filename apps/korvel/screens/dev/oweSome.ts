/*
 * Fills a branch with customers who buy on credit and, in a second function, with loyalty programs
 * and memberships. oweSome opens the accounts; rewardSome enrols whatever customers the branch
 * lists, so it finds those people only when it runs afterwards. Each function has its own check
 * for earlier data and can be run without the other. Within rewardSome the programs are saved
 * first, because enrolling needs the saved program.
 */
import { creditTransactions } from '@/apps/korvel/offline/customers/creditLedger';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { listCustomers } from '@/apps/korvel/services/customers/customerLists';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { loyaltyRewardService } from '@/apps/korvel/services/customers/loyaltyRewardService';
import { defaultConfiguration } from '@/apps/korvel/services/customers/loyaltyRules';
import { loyaltyService } from '@/apps/korvel/services/customers/loyaltyService';
import { membershipService } from '@/apps/korvel/services/customers/membershipService';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { businessDateIn } from '@/platform/values/businessDate';

/**
 * Name, phone, amount still owed and days until it is due. A negative number lies in the past: -12
 * is twelve days overdue, 0 is due today.
 */
const PEOPLE = [
  ['Aling Peña', '0917 555 0123', 1240, -12],
  ['Mang Ramon Villanueva', '0918 555 0456', 385.5, -3],
  ['Jun-jun Dela Cruz', '0920 555 0789', 96, 0],
  ['Ate Luz', '0921 555 0111', 2150, 6],
  ['Kuya Boyet Santos', '0922 555 0222', 310, 21],
  ['Maricel Reyes', '0923 555 0333', 0, 30],
] as const;

/** A neighbourhood that buys on utang, so that its lists can be looked at. */
export async function oweSome(scope: BranchScope): Promise<void> {
  if ((await creditTransactions.count(scope)) > 0) return;
  for (const [customerName, customerPhone, owed, days] of PEOPLE) {
    // The limit leaves room for the highest charge, 2150 + 150 = 2300.
    const account = await creditService.openAccount({
      ...scope,
      customerName,
      customerPhone,
      creditLimit: 3000,
    });
    const dueDate = businessDateIn(days);
    // Charges 150 too much and pays it back at once, so each account shows both a charge and a
    // payment and ends at the amount owed. For 1240 that is 1390 - 150; for 0 the account is
    // settled in full.
    await creditService.charge(account.id, owed + 150, 'Bigas at de lata', undefined, { dueDate });
    await creditService.recordPayment(account.id, 150);
    await customerService.addTag(account.customerId, 'Suki');
  }
}

/** Cards and rewards, so that the loyalty screens can be looked at. */
export async function rewardSome(scope: BranchScope): Promise<void> {
  if ((await rewardProgramService.listPrograms(scope)).length > 0) return;
  const card = { ...scope, enabled: true, publicRegistrationEnabled: true };
  const configuration = defaultConfiguration('punch');
  const stamps = await rewardProgramService.saveProgram({
    ...card,
    kind: 'punch',
    name: 'Suki Card',
    configuration,
  });
  await loyaltyRewardService.saveReward({
    ...scope,
    rewardType: 'item',
    rewardName: 'Libreng softdrinks',
    pointsCost: 30,
  });
  // Kept in a variable because the first customer is enrolled below with plans[0], the monthly
  // one.
  const plans = [
    { id: 'month', label: 'Monthly', cycle: 'monthly' as const, price: 50, durationMonths: 1 },
    { id: 'year', label: 'Yearly', cycle: 'annual' as const, price: 500, durationMonths: 12 },
  ];
  // The defaults are spread first, so the plans and payment methods given here win over them.
  const membership = await rewardProgramService.saveProgram({
    ...card,
    kind: 'membership',
    name: 'Suki Plus',
    configuration: {
      ...defaultConfiguration('membership'),
      plans,
      paymentMethods: ['counter_cash', 'qr_payment'],
    },
  });
  for (const [index, customer] of (await listCustomers(scope)).entries()) {
    if (index === 0) {
      await rewardProgramService.enrollCustomer({
        customerId: customer.id,
        program: membership,
        plan: plans[0],
      });
    }
    // Spending rises with the position in the list: 1500, 2200, 2900 and so on, which gives
    // customers different points.
    await loyaltyService.earnPoints({ ...scope, customerId: customer.id, spendAmount: 1500 + 700 * index });
    // Every second customer, starting with the first, gets a stamp card. The starting values are
    // 2, 4, 6 and so on.
    if (index % 2 === 0) {
      await rewardProgramService.enrollCustomer({
        customerId: customer.id,
        program: stamps,
        currentValue: index + 2,
      });
    }
    // The first three customers also get a yearly membership; for the rest the turn ends here.
    if (index > 2) continue;
    const { id: customerId, customerName } = customer;
    await membershipService.createMembership({ ...scope, customerId, customerName, durationType: 'yearly' });
  }
}
