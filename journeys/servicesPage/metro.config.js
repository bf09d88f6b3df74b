/**
 * Bundles this page with Expo's defaults, plus wasm files as assets and the shared source folders
 * outside this one.
 */
const { join } = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const root = join(__dirname, '../..');
const config = getDefaultConfig(__dirname);
config.resolver.assetExts.push('wasm');
config.watchFolders = ['apps', 'ui', 'platform', 'assets', 'node_modules'].map((name) => join(root, name));

module.exports = config;
