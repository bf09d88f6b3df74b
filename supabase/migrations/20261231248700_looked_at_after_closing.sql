-- What came of a branch that was closed stood "to look at" there, where nobody looks any more: it stands in the main branch, by the name
-- of the other.
create function korvel.name_closed_branch(p_business_id uuid, p_branch_id uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object('closedBranch', branch_name) from public.korvel_branches
  where business_id = p_business_id and id = p_branch_id and status = 'archived'
$$;

create function korvel.look_in_main_branch() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  closed constant jsonb := coalesce(
    korvel.name_closed_branch(new.business_id, new.branch_id),
    case when tg_op = 'UPDATE' and old.record ? 'closedBranch' then jsonb_build_object('closedBranch', old.record -> 'closedBranch') end
  );
begin
  if closed is not null then
    new.record := new.record || closed;
    new.branch_id := (select id from public.korvel_branches where business_id = new.business_id and is_primary);
  end if;
  return new;
end
$$;
create trigger look_in_main_branch before insert or update on public.korvel_to_look_at
  for each row execute function korvel.look_in_main_branch();

-- Its sale is where it was sold.
create or replace function korvel.settle_doubt() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  perform korvel.give_points_back(sale)
  from public.korvel_branches branch join public.korvel_transactions sale on sale.business_id = branch.business_id
    and sale.branch_id = branch.id and sale.local_id = old.record ->> 'saleId'
  where branch.business_id = old.business_id
    and (branch.id = old.branch_id or old.record ? 'closedBranch' and branch.status = 'archived');
  return null;
end
$$;

create function korvel.look_on_after_closing() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_to_look_at set updated_at = now()
  where new.status = 'archived' and old.status <> 'archived'
    and business_id = new.business_id and branch_id = new.id and not record ? 'decision';
  return null;
end
$$;
create trigger look_on_after_closing after update on public.korvel_branches
  for each row execute function korvel.look_on_after_closing();

update public.korvel_to_look_at line set updated_at = now()
from public.korvel_branches branch
where branch.id = line.branch_id and branch.status = 'archived' and not line.record ? 'decision';
