jest.mock('@supabase/supabase-js', () => {
  throw new Error(
    'The module that imports platform/supabase below brings the cloud client to a first screen, which then waits ' +
      'for it. Let that module take the client from openCloud().',
  );
});

jest.mock('@/apps/mirevo/AppProvider', () => {
  throw new Error('The personal planner is loaded by those who open it: a first screen imports it below.');
});

/** What each visit loads, which is every layout, and where most of them land. */
test.each(['_layout', '(tabs)/_layout', 'korvel/_layout', 'korvel/index', 'korvel/dashboard', 'korvel/pos'])(
  'routes/%s opens without the cloud client and the planner',
  (route) => {
    expect(require(`@/apps/korvel/routes/${route}`)).toHaveProperty('default');
  },
);
