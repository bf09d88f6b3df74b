/** The ids of practice shops are none of the cloud's, so that nothing of them is ever sent. */
export const PRACTICE_PREFIX = 'korvel-demo-';

export const isPractice = (businessId: string): boolean => businessId.startsWith(PRACTICE_PREFIX);
