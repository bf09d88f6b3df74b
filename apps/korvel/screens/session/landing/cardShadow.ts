/** The shadow under the white cards that lie on a page in the colour of the business. */
export const cardShadow = (accent: string) => ({
  boxShadow: `0 2px 8px ${accent}17, 0 24px 60px ${accent}2E`,
});
