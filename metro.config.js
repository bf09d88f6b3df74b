const { dirname, join } = require('node:path');
const { getDefaultConfig } = require('expo/metro-config');
const { spreadWebCode } = require('./scripts/lib/webChunks');

spreadWebCode({
  // The router asks for every layout at its start.
  isOnEveryVisit: (path) => /\/apps\/korvel\/routes\/(.+\/)?_layout\.tsx$/.test(path),
  isOpenedFirst: (path) => /\/apps\/korvel\/routes\/korvel\/(login|dashboard|pos)\.tsx$/.test(path),
});

const config = getDefaultConfig(__dirname);
config.resolver.assetExts.push('wasm');
// Settings are written into the code, so code that was kept from a build without them is of no use.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'));
if (settings.length > 0) config.cacheVersion = JSON.stringify([config.cacheVersion, settings.sort()]);
// The local cloud, its data and the browser stories are no part of the app.
config.resolver.blockList = [/\/cloud\/.*/, /\/journeys\/.*/, /\/\.cache\/.*/, /\/dist\/.*/].map(
  (pattern) => new RegExp(`^${__dirname.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')}${pattern.source}`),
);

const lateStyles = join(__dirname, 'platform/web/lateStyles.ts');
const routeStates = join(__dirname, 'platform/web/routeStates.ts');
const unusedRouterParts = join(__dirname, 'platform/web/unusedRouterParts.ts');

/** What the lists of the router's parts name for others than this app, by the list; the planner asks for its tabs elsewhere. */
const unusedIn = {
  'exports.js': /\/(Tabs|Navigator|Sitemap|useSitemap|ErrorBoundary|experimental-stack|standard-navigation)$/,
  'ExpoRoot.js': /\/Sitemap$/,
  'getRoutes.js': /\/Sitemap$/,
  'views/Toast.js': /\/bottom-tabs$/,
  'react-navigation/core/index.js': /\/(StaticNavigation|getStateFromPath|getPathFromState)$/,
  'react-navigation/elements/index.js': /\/(Badge|Button|Header|HeaderBackButton)$/,
  'react-navigation/native/index.js':
    /\/(NavigationContainer|createStaticNavigation|Link|ServerContainer|useLinkProps)$/,
};
const isUnusedRouterPart = (name, from) =>
  unusedIn[from.replaceAll('\\', '/').split('/expo-router/build/')[1]]?.test(name);

config.resolver.resolveRequest = (context, name, platform) => {
  const from = context.originModulePath;
  if (name.endsWith('/StyleSheet') && from !== lateStyles) {
    const found = context.resolveRequest(context, name, platform);
    const isOfPage = found.filePath?.endsWith('/react-native-web/dist/exports/StyleSheet/index.js');
    return isOfPage ? { type: 'sourceFile', filePath: lateStyles } : found;
  }
  if (platform === 'web' && isUnusedRouterPart(name, from)) {
    return { type: 'sourceFile', filePath: unusedRouterParts };
  }
  if (name.endsWith('fork/getStateFromPath') && platform === 'web' && from !== routeStates) {
    return { type: 'sourceFile', filePath: routeStates };
  }
  // The writer of PDF files finds nothing in the form of its helpers that a bundle gets by default, and fails at its start.
  if (name !== 'tslib' || !from.includes('/pdf-lib/')) return context.resolveRequest(context, name, platform);
  const helpers = dirname(require.resolve(name, { paths: [dirname(from)] }));
  return { type: 'sourceFile', filePath: join(helpers, 'tslib.es6.js') };
};

const { rewriteRequestUrl = (url) => url, enhanceMiddleware = (middleware) => middleware } = config.server;
// One bundle a route while developing too, as in the builds: a screen that does not compile takes no other down.
config.server.rewriteRequestUrl = (url) => {
  const wanted = rewriteRequestUrl(url);
  const isPage = /\/index\.ts\.(bundle|map)\?.*\bplatform=web\b/.test(wanted);
  return isPage && !wanted.includes('asyncRoutes') ? `${wanted}&transform.asyncRoutes=true` : wanted;
};
// The icons of the installed web app lie in public/, though their address looks like a bundled picture's.
config.server.enhanceMiddleware = (middleware, server) => {
  const serveBundles = enhanceMiddleware(middleware, server);
  const pages = import('./scripts/lib/publicPages.mjs');
  return async (request, response, next) => {
    if (request.url.startsWith('/assets/business/')) return next();
    const { servePublicPages } = await pages;
    if (!(await servePublicPages(request, response))) serveBundles(request, response, next);
  };
};

// These run all that they have with each start, though a visit needs a third of it: here a part runs when it is used.
const runsItsPartsLate =
  /\/node_modules\/(expo-router|react-native-web|react-native-screens|react-native-safe-area-context)\/|\/platform\/values\/hashes\.ts$/;
config.transformer.getTransformOptions = async (_, { platform }) => ({
  transform: {
    experimentalImportSupport: true,
    // The bundler asks here for each file whether it is an exception.
    inlineRequires: platform === 'web' && {
      blockList: new Proxy({}, { has: (_, path) => !runsItsPartsLate.test(path) }),
    },
  },
});

module.exports = config;
