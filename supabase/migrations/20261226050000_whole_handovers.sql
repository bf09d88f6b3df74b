-- A hand-over is judged by all that it took, also by what stands in the records beside it.
create function korvel.remitted_lists(p_id uuid, p_record jsonb) returns setof jsonb
language sql stable set search_path = '' as $$
  select p_record
  union all
  select part.record from public.korvel_remittance_parts part
  where part.remittance_id = p_id and p_record -> 'partIds' ? part.id::text
$$;

create function korvel.remitted_receipts(p_id uuid, p_record jsonb) returns text[]
language sql stable set search_path = '' as $$
  select array(
    select distinct receipt ->> 'transactionId' collate "C"
    from korvel.remitted_lists(p_id, p_record) list,
      jsonb_path_query(list, 'lax $.coveredTransactions[*] ? (@.cashAmount > 0)') receipt
    order by 1
  )
$$;

-- What its own lists say that had to be in the drawer. Money counts as paid out when somebody entered it who may.
create function korvel.remitted_cash(p_id uuid, p_branch uuid, p_record jsonb) returns numeric
language sql stable set search_path = '' as $$
  select coalesce(sum(cash.amount), 0)
  from korvel.remitted_lists(p_id, p_record) list, lateral (
    select (receipt ->> 'cashAmount')::numeric from jsonb_array_elements(list -> 'coveredTransactions') receipt
    union all
    select (income ->> 'amount')::numeric from jsonb_array_elements(list -> 'collections') income
    union all
    select (opening ->> 'amount')::numeric from jsonb_array_elements(list -> 'openingFloats') opening
    union all
    select -least((paid ->> 'amount')::numeric, known.amount)
    from jsonb_array_elements(list -> 'deductions') paid
    join public.korvel_drawer_deductions known on known.id::text = paid ->> 'id' and known.branch_id = p_branch
  ) cash(amount)
$$;

-- Whoever hands over explains a difference; that a part of it is booked already, only the owner's approval can say.
create function korvel.without_decision(p_record jsonb) returns jsonb language sql immutable set search_path = '' as $$
  select p_record - array(select jsonb_object_keys(korvel.decision_of(p_record))) || jsonb_build_object(
    'varianceItems', coalesce((
      select jsonb_agg(item - 'linkedLedgerId' || '{"postingStatus": "pending"}' order by place)
      from jsonb_array_elements(p_record -> 'varianceItems') with ordinality list(item, place)
    ), '[]')
  )
$$;

create or replace function korvel.guard_remittance() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  final constant text[] := '{approved,rejected,voided_duplicate}';
  before constant text := case tg_op when 'UPDATE' then old.status end;
  decides constant boolean := auth.uid() is null or new.branch_id in (
    select korvel.branches_with_right('{remittance.approve}', '{owner,super_admin,branch_sales_manager}')
  );
  earlier public.korvel_remittances;
  is_sound boolean;
begin
  if before <> 'draft' then
    if auth.uid() is not null then
      new.record := old.record || (
        select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(new.record) where key like 'payrollDeductionPa%'
      ) || case when decides and before <> all(final) then korvel.decision_of(new.record) else '{}' end;
      new.receipts := old.receipts;
      new.branch_id := old.branch_id;
      new.business_date := old.business_date;
      new.created_at := old.created_at;
    end if;
    if before = any(final) then
      new.status := before;
    elsif not decides and new.status <> before then
      raise exception 'Only the owner decides about a remittance.' using errcode = '42501';
    end if;
    return new;
  end if;

  if not decides then
    if new.status not in ('draft', 'pending_owner_approval') then
      raise exception 'Only the owner decides about a remittance.' using errcode = '42501';
    end if;
    new.record := korvel.without_decision(new.record);
  end if;
  if new.status = 'draft' then
    return new;
  end if;
  if auth.uid() is not null and (
    select count(*) from korvel.remitted_lists(new.id, new.record)
  ) <= jsonb_array_length(coalesce(new.record -> 'partIds', '[]')) then
    raise exception 'The rest of this remittance has yet to arrive.';
  end if;
  new.receipts := korvel.remitted_receipts(new.id, new.record);
  perform pg_advisory_xact_lock(hashtextextended('remittances of ' || new.branch_id, 0));
  select * into earlier from public.korvel_remittances
  where business_id = new.business_id and branch_id = new.branch_id and receipts && new.receipts and id <> new.id
    and status not in ('draft', 'rejected', 'needs_correction', 'voided_duplicate')
  order by created_at limit 1;
  if earlier.receipts = new.receipts then
    new.status := 'voided_duplicate';
    new.record := new.record || jsonb_build_object(
      'duplicateOfId', earlier.id, 'duplicateCorrectionReason',
      'Automatically corrected: these cash receipts were already covered by the earlier remittance.'
    );
  elsif earlier.id is not null and new.status = 'pending_owner_approval' then
    new.status := 'needs_review';
    new.record := new.record || jsonb_build_object(
      'duplicateCorrectionReason', 'Some of these receipts are in an earlier remittance as well.'
    );
  elsif not decides then
    is_sound := abs(korvel.remitted_cash(new.id, new.branch_id, new.record) - (new.record ->> 'expectedCash')::numeric) < 0.009
      and abs(
        (new.record ->> 'actualRemittance')::numeric - (new.record ->> 'expectedCash')::numeric
          - (new.record ->> 'difference')::numeric
      ) < 0.009;
    if is_sound is not true then
      new.status := 'needs_review';
      new.record := new.record || jsonb_build_object(
        'duplicateCorrectionReason', 'Its receipts and expenses do not add up to the cash that it says was expected.'
      );
    end if;
  end if;
  return new;
end
$$;

update public.korvel_remittances set receipts = korvel.remitted_receipts(id, record) where record ? 'partIds';

-- A cashier counts in several goes: a draft is changed until it is handed over.
drop policy "right to update" on public.korvel_remittances;
create policy "right to update" on public.korvel_remittances as restrictive for update to authenticated
  using (
    branch_id in (select korvel.branches_with_right(
      '{remittance.approve,payroll.edit,payroll.manage}', '{owner,super_admin,branch_sales_manager}'
    )) or status = 'draft' and branch_id in (select korvel.branches_with_right(
      '{remittance.submit,cash.manage}', '{owner,super_admin,branch_sales_manager,cashier}'
    ))
  ) with check (true);
create trigger close_drawers_of_draft after update on public.korvel_remittances
  for each row when (old.status = 'draft' and new.status in ('pending_owner_approval', 'needs_review'))
  execute function korvel.close_drawers();
drop trigger close_drawers on public.korvel_remittances;
create trigger close_drawers after insert on public.korvel_remittances
  for each row when (new.status in ('pending_owner_approval', 'needs_review')) execute function korvel.close_drawers();
