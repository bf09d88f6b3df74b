export const CLOUD_UUID_PATTERN =
  /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

export function isCloudUuid(value: string | null | undefined): value is string {
  return Boolean(value) && CLOUD_UUID_PATTERN.test(value ?? '');
}

/** Only such a workspace is ever uploaded, pulled or listened to. */
export function isCloudWorkspaceScope(
  businessId: string | null | undefined,
  branchId: string | null | undefined,
): boolean {
  return isCloudUuid(businessId) && isCloudUuid(branchId);
}
