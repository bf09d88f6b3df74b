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

/** Nor does it know `require.context`, by which the app finds modules by their names. */
const contextByRequire = ({ template }) => ({
  visitor: {
    CallExpression(path) {
      if (!path.get('callee').matchesPattern('require.context')) return;
      const [folder, ...rest] = path.node.arguments;
      const findModules = template.expression
        .ast`require('expo-router/build/testing-library/require-context-ponyfill').default`;
      const from = template.expression.ast`require('node:path').join(__dirname, ${folder})`;
      path.node.callee = findModules;
      path.node.arguments = [from, ...rest];
    },
  },
});

module.exports = (api) => ({
  presets: ['babel-preset-expo'],
  plugins: api.env('test') ? [importByRequire, contextByRequire] : [],
});
