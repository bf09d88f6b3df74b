const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
config.resolver.assetExts.push('wasm');
// The local cloud, its data and the browser stories are no part of the app.
config.resolver.blockList = [/\/cloud\/.*/, /\/journeys\/.*/, /\/\.cache\/.*/, /\/dist\/.*/].map(
  (pattern) => new RegExp(`^${__dirname.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')}${pattern.source}`),
);

module.exports = config;
