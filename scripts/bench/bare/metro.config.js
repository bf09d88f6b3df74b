const { join } = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);
const root = join(__dirname, '..', '..', '..');
config.watchFolders = [join(root, 'node_modules')];
config.resolver.nodeModulesPaths = [join(root, 'node_modules')];

module.exports = config;
