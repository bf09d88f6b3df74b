/** Which of a frame's texts somebody typed, like a name: they stay as written, whatever the word means elsewhere. */
export type TypedTexts = 'title' | 'subtitle' | 'both';

export const isTyped = (part: 'title' | 'subtitle', typed: TypedTexts | undefined): boolean =>
  typed === part || typed === 'both';
