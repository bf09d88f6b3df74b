import StyleSheet from 'react-native-web/dist/exports/StyleSheet';

/** Made by code that was loaded, and drawn by nothing yet. */
const unused = new WeakSet<object>();

function use(style: unknown): void {
  if (Array.isArray(style)) for (const one of style) use(one);
  else if (typeof style === 'object' && style && unused.delete(style)) StyleSheet.create({ style });
}

/** The library's own styles for bare elements have names that it puts into the page. */
const isNamed = (name: string) => name.includes('$raw');

function create<Styles extends Record<string, object>>(styles: Styles): Styles {
  for (const [name, style] of Object.entries(styles)) {
    if (isNamed(name)) StyleSheet.create({ [name]: style });
    else if (style) unused.add(style);
  }
  return styles;
}

/**
 * Takes the library's place in the page. That one turns all styles into rules of the page as their code loads, and a visit draws
 * a small part of them: a slow phone waited for the rest.
 */
export default Object.assign(
  (styles: unknown, options?: object) => {
    use(styles);
    return StyleSheet(styles, options);
  },
  StyleSheet,
  { create },
);
