-- No record is from tomorrow: what a device with a clock ahead has made is dated by the cloud. Sent again after a lost answer it
-- differed by that date alone, and of cash in a drawer, which nobody may change, it waited for ever. When a record was made changes
-- for no other reason. In `korvel_write_records`, which is as it was otherwise.
do $$
declare
  before constant text := pg_get_functiondef('public.korvel_write_records'::regproc);
  now_on constant text := replace(before, $q$where name <> 'updated_at'$q$, $q$where name not in ('created_at', 'updated_at')$q$);
begin
  if now_on = before then
    raise exception 'korvel_write_records has changed.';
  end if;
  execute now_on;
end
$$;
