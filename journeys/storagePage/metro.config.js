/**
 * Takes Expo's default Metro settings, counts wasm files as assets and watches two folders
 * outside.
 */
const { join } = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const root = join(__dirname, '../..');
const config = getDefaultConfig(__dirname);
config.resolver.assetExts.push('wasm');
config.watchFolders = [join(root, 'platform'), join(root, 'node_modules')];

module.exports = config;
