-- Who has put which backup back, and when.

select korvel.record_table('korvel_restore_audit', 'restores', '{
  "read": ["settings.manage"], "add": ["settings.manage"], "change": [], "remove": []
}');
