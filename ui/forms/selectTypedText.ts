/**
 * Marks what stands in a browser's field, so that the next key takes its place. A click puts the cursor there after the
 * focus, so it is marked once more then; not when somebody has begun to type: the first digit would go.
 */
export function selectTypedText(field: HTMLInputElement): void {
  let isTyped = false;
  const type = () => {
    isTyped = true;
  };
  field.select();
  field.addEventListener('input', type);
  setTimeout(() => {
    field.removeEventListener('input', type);
    if (!isTyped && document.activeElement === field) field.select();
  }, 0);
}
