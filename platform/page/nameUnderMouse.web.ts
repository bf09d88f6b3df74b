/** Has the browser show a control's name while the mouse rests on it. */
export const nameUnderMouse = (name: string | undefined) => ({
  onHoverIn({ currentTarget }: { currentTarget: unknown }) {
    if (currentTarget instanceof HTMLElement && name) currentTarget.title = name;
  },
});
