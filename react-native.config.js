module.exports = {
  dependencies: {
    // On an iPhone it reaches only accessories that Apple has approved for the app; receipt printers are not among them.
    'react-native-bluetooth-classic': { platforms: { ios: null } },
  },
};
