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
