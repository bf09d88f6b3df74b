-- What patients were treated for, their clinic's staff read who sell or keep their files. Everybody has a dashboard: whoever plans
-- the shifts read all of it.
do $$
declare
  readers constant text[] := '{pos.use,customers.manage,reports.view}';
  kind korvel.kinds;
begin
  for kind in select * from korvel.kinds where dataset = 'clinic' loop
    execute format(
      'alter policy read on public.%I using (coalesce(branch_id, business_id) in (select korvel.may_read(%L, variadic %L)))',
      kind.table_name, kind.shares, readers
    );
  end loop;
  update korvel.kinds set rights = rights || jsonb_build_object('read', readers) where dataset = 'clinic';
end
$$;
