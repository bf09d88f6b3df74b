import type { MembershipRecord } from './loyaltyRecords';

export const qrPayloadOf = ({
  businessId,
  memberCode,
}: Pick<MembershipRecord, 'businessId' | 'memberCode'>): string =>
  `korvel:membership:${businessId}:${memberCode}`;

/** A short form of the QR value, which staff can type. */
export function qrHashOf(payload: string): string {
  let hash = 0;
  for (let index = 0; index < payload.length; index += 1) {
    hash = (Math.imul(hash, 31) + payload.charCodeAt(index)) | 0;
  }
  return Math.abs(hash).toString(36);
}
