// Expo's own `fetch` on phones takes an answer that broke off for a whole one, or waits for its rest forever.
if (process.env.NODE_ENV !== 'test') process.env.EXPO_PUBLIC_USE_RN_FETCH = '1';

/** Jest's sandbox of modules knows no `import()`. */
const importByRequire = ({ template }) => ({
  visitor: {
    Import({ parentPath }) {
      const [name] = parentPath.node.arguments;
      parentPath.replaceWith(template.expression.ast`Promise.resolve().then(() => require(${name}))`);
    },
  },
});

module.exports = (api) => ({
  presets: ['babel-preset-expo'],
  plugins: api.env('test') ? [importByRequire] : [],
});
