jest.mock('@supabase/supabase-js', () => {
  throw new Error(
    'The module that imports platform/supabase below brings the cloud client to a first screen, which then waits ' +
      'for it. Let that module take the client from openCloud().',
  );
});

/** What each visit loads, and where most of them land. */
test.each(['_layout', 'korvel/_layout', 'korvel/index', 'korvel/dashboard', 'korvel/pos'])(
  'routes/%s opens without the cloud client',
  (route) => {
    expect(require(`@/apps/korvel/routes/${route}`)).toHaveProperty('default');
  },
);
