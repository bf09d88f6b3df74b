// Expo's own `fetch` on phones takes an answer that broke off for a whole one, or waits for its rest forever.
if (process.env.NODE_ENV !== 'test') process.env.EXPO_PUBLIC_USE_RN_FETCH = '1';

/**
 * Jest's sandbox of modules knows no `import()`. A `require` that runs late finds another device's modules: what a test's
 * device may import later, it loads while it opens.
 */
const importByRequire = ({ template }) => ({
  visitor: {
    Import({ parentPath, scope }) {
      const [name] = parentPath.node.arguments;
      if (!/^(\.|@\/)/.test(name.value)) {
        parentPath.replaceWith(template.expression.ast`Promise.resolve().then(() => require(${name}))`);
        return;
      }
      const { path: program } = scope.getProgramParent();
      const LOAD = program.scope.generateUidIdentifier('load');
      const early = template.statements(`
        let LOAD = () => require(NAME);
        globalThis.korvelLoadsLater?.push(() => {
          const loaded = LOAD();
          LOAD = () => loaded;
        });
      `);
      program.unshiftContainer('body', early({ LOAD, NAME: name }));
      parentPath.replaceWith(template.expression.ast`Promise.resolve().then(() => ${LOAD}())`);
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

/** Jest compiles again what a plugin's options have changed, and looks at nothing else of it. */
const withItsText = (plugin) => [plugin, { text: String(plugin) }];

module.exports = (api) => ({
  presets: ['babel-preset-expo'],
  plugins: api.env('test') ? [importByRequire, contextByRequire].map(withItsText) : [],
});
