import type { BusinessProfile } from '@/apps/korvel/offline/workspace/types';

/** The sales contract that a hardware business starts with. `{{PAYEE}}` stands for the payee. */
const DEFAULT_DASTRO_SALES_CONTRACT_TEMPLATE = {
  truckingLabel: 'TRUCKING CHARGES (Plant to Site) (OPTIONAL)',
  laborLabel: 'Labor Installation (45%) (OPTIONAL)',
  accountTerm: '30 DAYS TERM',
  paymentTerms:
    '50% Downpayment; Balance 1 day before pick-up/delivery\nAll cheque payments must undergo bank clearing before delivery',
  deliveryTerms: '7-10 Days Upon Payment made',
  deliveryInstructions: '',
  validityTerms: 'This quotation is valid for a period of Seven (7) days from the date hereof.',
  payee: '',
  conformeTerms: [
    '1. By signing this Sales Contract, the signatory confirms that this transaction is a duly authorized act of the BUYER and agrees to be bound by the terms and conditions of this Sales Contract.',
    '2. All check payments shall be made payable to {{PAYEE}}.',
    '3. The SELLER reserves the right to change these terms and conditions without prior notice.',
  ].join('\n'),
} as const;

const contract = DEFAULT_DASTRO_SALES_CONTRACT_TEMPLATE;

/** Lies under every profile that is read. */
export const PROFILE_DEFAULTS: Omit<BusinessProfile, 'businessId'> = {
  businessName: 'Korvel',
  receiptTitle: 'ORDER SLIP',
  poweredByVisible: true,
  taxEnabled: false,
  taxRate: 12,
  taxPriceMode: 'inclusive',
  taxName: 'VAT',
  taxApplyToServiceCharge: false,
  taxShowOnReceipt: true,
  serviceChargeEnabled: false,
  serviceChargeRate: 10,
  serviceChargeName: 'Service Charge',
  serviceChargeApplyTo: 'all',
  serviceChargeShowOnReceipt: true,
  salesContractTruckingLabel: contract.truckingLabel,
  salesContractLaborLabel: contract.laborLabel,
  salesContractAccountTerm: contract.accountTerm,
  salesContractPaymentTerms: contract.paymentTerms,
  salesContractDeliveryTerms: contract.deliveryTerms,
  salesContractDeliveryInstructions: contract.deliveryInstructions,
  salesContractValidityTerms: contract.validityTerms,
  salesContractPayee: contract.payee,
  salesContractConformeTerms: contract.conformeTerms,
};
