-- How far the setup of each branch is. Owners look at it from their own phone, whichever branch that works in.
select korvel.record_table('korvel_onboarding_checklist_progress', 'workspace', '{
  "read": ["pos.use", "attendance.view", "dashboard.view", "reports.view"],
  "add": ["settings.manage", "reports.view"], "change": ["settings.manage", "reports.view"], "remove": []
}');
update korvel.kinds set survives_reset = true where table_name = 'korvel_onboarding_checklist_progress';
update korvel.synced_tables set branch_column = null where table_name = 'korvel_onboarding_checklist_progress';
