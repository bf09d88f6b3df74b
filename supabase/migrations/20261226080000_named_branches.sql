-- No branch at all is in no list of branches, and not outside of one either: whoever owned any shop could ask for a gift code
-- of none, which was tried for ever and held up everybody.
create or replace function korvel.require_code_maker(p_branch_id uuid) returns void
language plpgsql stable set search_path = '' as $$
begin
  if p_branch_id is null or p_branch_id not in (
    select korvel.branches_with_right('{cash.manage,settings.manage}', '{owner,super_admin,branch_sales_manager}')
  ) then
    raise exception 'You may not see these codes.' using errcode = '42501';
  end if;
end
$$;

create or replace function korvel.require_till(p_branch_id uuid) returns void
language plpgsql stable set search_path = '' as $$
begin
  if p_branch_id is null or p_branch_id not in (
    select korvel.branches_with_right('{pos.use}', '{owner,super_admin,branch_sales_manager,cashier}')
  ) then
    raise exception 'You may not take payments here.' using errcode = '42501';
  end if;
end
$$;
