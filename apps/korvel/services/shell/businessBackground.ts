/** The colour behind every business screen, and behind what stands in for one. */
export const businessBackground = '#F8FCFB';
