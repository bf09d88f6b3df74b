/** An iPhone comes back from Google's page by an address that is its client's name turned round. */
module.exports = ({ config }) => {
  const client = process.env.EXPO_PUBLIC_GOOGLE_IOS_CLIENT_ID?.trim();
  if (!client) return config;
  const iosUrlScheme = client.split('.').reverse().join('.');
  const plugin = ['@react-native-google-signin/google-signin', { iosUrlScheme }];
  return { ...config, plugins: [...config.plugins, plugin] };
};
