-- A business's settings and its branches reach the other devices like any record: within a moment.
select korvel.sync_table(
  'korvel_businesses', '{workspace}', p_branch_column => null, p_business_column => 'id'
);
select korvel.sync_table('korvel_branches', '{workspace}', p_branch_column => null);
