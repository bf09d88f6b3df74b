/** A browser has the newest version with every visit. */
export const ApkUpdateCoordinator = () => null;
