-- Points hold in the whole business. Of a customer whom all branches know, each of them hears what the others have given and
-- taken: one counter told 2 points, the next one 3, and the customer's own card 5.

alter table public.korvel_loyalty_entries add column shown_in uuid;

create function korvel.show_points() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  new.shown_in := case when new.program_id is not null or not exists (
    select from public.korvel_customers customer
    where customer.business_id = new.business_id and customer.id = new.customer_id and customer.branch_id is null
  ) then new.branch_id end;
  return new;
end
$$;

alter table public.korvel_loyalty_entries disable trigger user;
update public.korvel_loyalty_entries entry set shown_in = branch_id
where program_id is not null or not exists (
  select from public.korvel_customers customer
  where customer.business_id = entry.business_id and customer.id = entry.customer_id and customer.branch_id is null
);
alter table public.korvel_loyalty_entries enable trigger user;
create trigger show_points before insert on public.korvel_loyalty_entries
  for each row execute function korvel.show_points();

-- What was entered before reaches the other branches as if it had just been written.
update korvel.synced_tables set branch_column = 'shown_in' where table_name = 'korvel_loyalty_entries';
update korvel.changes change set branch_id = null, version = null, changed_at = clock_timestamp()
from public.korvel_loyalty_entries entry
where change.table_name = 'korvel_loyalty_entries' and change.business_id = entry.business_id and change.entity_id = entry.id
  and change.operation <> 'DELETE' and change.branch_id is not null and entry.shown_in is null;
insert into korvel.changing_transactions values (pg_current_xact_id()) on conflict do nothing;

alter policy read on public.korvel_loyalty_entries using (
  coalesce(shown_in, business_id) in (select korvel.may_read(
    'customers', 'loyalty.manage', 'membership.manage', 'pos.use', 'dashboard.view', 'reports.view'
  ))
);
