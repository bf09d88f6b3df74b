-- What the settings ask of the cloud: another branch, and a branch that begins anew.

-- `p_branch_id` is the device's: a call that is repeated, because its answer got lost, makes no second branch.
create function public.ortano_create_pending_branch(
  p_business_id uuid, p_branch_name text, p_business_vertical text default null, p_branch_id uuid default gen_random_uuid()
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  made public.korvel_branches;
begin
  if p_business_id is null or p_business_id not in (select korvel.owned_businesses()) then
    raise exception 'Only the workspace owner can add a branch.' using errcode = '42501';
  elsif coalesce(btrim(p_branch_name), '') = '' then
    raise exception 'Enter the branch name.' using errcode = '22023';
  end if;
  insert into public.korvel_branches (id, business_id, branch_name, business_vertical)
  select p_branch_id, id, btrim(p_branch_name), coalesce(nullif(btrim(p_business_vertical), ''), business_vertical)
  from public.korvel_businesses where id = p_business_id
  on conflict (id) do nothing;
  select * into made from public.korvel_branches where id = p_branch_id and business_id = p_business_id;
  if made.id is null then
    raise exception 'This id belongs to another place.' using errcode = '42501';
  end if;
  return jsonb_build_object('branch_id', made.id, 'branch_name', made.branch_name);
end
$$;
grant execute on function public.ortano_create_pending_branch to authenticated;

-- Settings, people and what a branch owes them outlive its reset. The app says the same of its records.
alter table korvel.kinds add survives_reset boolean not null default false;
update korvel.kinds set survives_reset = true where table_name in (
  'korvel_branch_pins', 'korvel_capability_grants', 'korvel_cashier_sessions', 'korvel_clinic_privacy_policies',
  'korvel_credit_settings', 'korvel_customer_registration_portals', 'korvel_customer_reward_programs', 'korvel_employees',
  'korvel_hr_leave_requests', 'korvel_hr_leave_types', 'korvel_hr_records', 'korvel_inventory_policies', 'korvel_kitchen_sla',
  'korvel_loyalty_rewards', 'korvel_member_discount_policies', 'korvel_numbering_policies', 'korvel_payment_settings',
  'korvel_personnel_files', 'korvel_retention_policies', 'korvel_users'
);

-- Removes what a branch has sold, stocked and written down, and nothing of any other: all of it, or nothing. Devices that hold
-- some of it hear of the new epoch and clear theirs. It can't be taken back: where the branch has a PIN, whoever asks has to know
-- it. A wrong one is answered, not refused: an error would forget that it was tried.
create function public.korvel_reset_branch_operational_data(
  p_business_id uuid, p_branch_id uuid, p_pin_salt text default null, p_pin_hash text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  answer text := 'right';
  epoch bigint;
  emptied text;
  amount bigint;
  deleted jsonb := '{}';
  remaining jsonb := '{}';
begin
  if not exists (
    select from korvel.own_places() own join public.korvel_branches branch using (business_id)
    where own.business_id = p_business_id and own.role_id in ('owner', 'super_admin') and branch.id = p_branch_id
  ) then
    raise exception 'Only the business owner can reset branch data.' using errcode = '42501';
  end if;
  if exists (select from korvel.valid_pins where business_id = p_business_id and holder = p_branch_id) then
    answer := korvel.check_pin(p_business_id, p_branch_id, p_pin_salt, p_pin_hash, auth.uid());
  end if;
  if answer <> 'right' then
    return jsonb_build_object('refused', answer);
  end if;

  -- First: uploads that are under way end before it, and later ones are refused.
  insert into korvel.branch_reset_epochs as known values (p_business_id, p_branch_id, 1)
  on conflict (business_id, branch_id) do update set reset_epoch = known.reset_epoch + 1, reset_at = now()
  returning reset_epoch into epoch;

  for emptied in
    select table_name from korvel.kinds join pg_attribute on attrelid = format('public.%I', table_name)::regclass
    where not survives_reset and attname = 'branch_id' and not attisdropped
    -- Sales before the doubts about them, which would give points back, and debts before those who owe them.
    order by table_name <> 'korvel_transactions', table_name in ('korvel_credit_accounts', 'korvel_customers'), table_name
  loop
    execute format('delete from public.%I where business_id = $1 and branch_id = $2', emptied) using p_business_id, p_branch_id;
    get diagnostics amount = row_count;
    deleted := deleted || jsonb_build_object(emptied, amount);
  end loop;
  delete from korvel.stored_value_codes where business_id = p_business_id and branch_id = p_branch_id;

  for emptied in select jsonb_object_keys(deleted) loop
    execute format('select count(*) from public.%I where business_id = $1 and branch_id = $2', emptied)
    into amount using p_business_id, p_branch_id;
    remaining := remaining || jsonb_build_object(emptied, amount);
  end loop;
  if exists (select from jsonb_each(remaining) where value <> '0') then
    raise exception 'Branch reset did not clear every critical ledger (%).', (
      select string_agg(key || ': ' || value, ', ') from jsonb_each(remaining) where value <> '0'
    );
  end if;
  return jsonb_build_object('resetEpoch', epoch, 'deleted', deleted, 'remaining', remaining, 'resetVerified', true);
end
$$;
grant execute on function public.korvel_reset_branch_operational_data to authenticated;
