import { calculateServiceCharge, calculateTax, getTaxName } from './taxRules';

test.each([
  ['within the price', { taxRate: 12 }, 112, 0, 12],
  ['on top of the price', { taxRate: 12, taxPriceMode: 'exclusive' }, 112, 0, 13.44],
  ['of an exempt business', { vatStatus: 'exempt', taxRate: 12 }, 112, 0, 0],
  ['also on the service charge', { taxPriceMode: 'exclusive', taxApplyToServiceCharge: true }, 100, 10, 13.2],
  ['not on the service charge', { taxPriceMode: 'exclusive' }, 100, 10, 12],
  ['at no rate', { taxRate: 0 }, 112, 0, 0],
  ['of a refund below zero', {}, -50, 0, 0],
] as const)('tax %s', (_, rules, amount, charge, tax) => {
  expect(calculateTax({ taxEnabled: true, ...rules }, amount, charge)).toBe(tax);
});

test.each([
  ['never above 30 %', { serviceChargeRate: 45 }, [200, 0, 'dine_in'], 60],
  ['with half a centavo, up', { serviceChargeRate: 10 }, [2.9, 1.45, 'dine_in'], 0.15],
  ['after the discount', { serviceChargeRate: 10 }, [200, 50, 'dine_in'], 15],
  ['not on another kind of order', { serviceChargeApplyTo: 'take_out' }, [200, 0, 'dine_in'], 0],
  ['on its own kind of order', { serviceChargeApplyTo: 'take_out' }, [200, 0, 'take_out'], 20],
  ['not below zero', {}, [50, 80, 'dine_in'], 0],
] as const)('service charge %s', (_, rules, [subtotal, discount, orderType], charge) => {
  const profile = { serviceChargeEnabled: true, ...rules };
  expect(calculateServiceCharge(profile, subtotal, discount, orderType)).toBe(charge);
});

test.each([
  [{ taxName: 'VAT' }, 'VAT'],
  [{ taxName: ' ' }, 'VAT'],
  [{ taxName: 'VAT', vatStatus: 'non-vat' }, 'Percentage Tax'],
  [{ taxName: 'Amusement Tax', vatStatus: 'non-vat' }, 'Amusement Tax'],
])('the tax of %j is called %s', (profile, name) => {
  expect(getTaxName(profile)).toBe(name);
});
