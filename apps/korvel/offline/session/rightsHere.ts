import type { PermissionKey } from './permissionKeys';

type Answer = (...rights: PermissionKey[]) => Promise<unknown>;
let answer: Answer | undefined;

/** Lets the services answer, which know who may do what. */
export function answerRightsHere(by: Answer): void {
  answer = by;
}

/**
 * Whether whoever works here holds any one of these rights: for what a device does by itself. What the cloud refuses would be sent
 * again for ever.
 */
export const isAllowedHere = async (...rights: PermissionKey[]): Promise<boolean> =>
  Boolean(await answer?.(...rights));
