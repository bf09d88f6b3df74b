const CLOUD_UUID_PATTERN = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

export function isCloudUuid(value: string | null | undefined): value is string {
  return Boolean(value) && CLOUD_UUID_PATTERN.test(value ?? '');
}

/**
 * Answers whether the cloud can know a workspace: only such a one is ever uploaded, pulled or listened to.
 */
export function isCloudWorkspaceScope(
  businessId: string | null | undefined,
  branchId: string | null | undefined,
): boolean {
  return isCloudUuid(businessId) && isCloudUuid(branchId);
}

const ISSUED_UUID_PATTERN = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

/** The narrower test of the pull and of the owner's monitoring: both ids are UUIDs of the versions 1 to 5. */
export function isPulledWorkspaceScope(businessId: string, branchId: string): boolean {
  return ISSUED_UUID_PATTERN.test(businessId) && ISSUED_UUID_PATTERN.test(branchId);
}
