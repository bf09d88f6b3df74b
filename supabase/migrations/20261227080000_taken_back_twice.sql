-- Two tills that are without a network may both take back the same sale. What each of them has paid is out of its drawer: the
-- cloud takes in both, every device counts both, and the owner sees them. Until now the later refund was refused, and stayed
-- on its device for ever. A single device still pays back no more than was paid.
alter table public.korvel_sale_refunds drop constraint korvel_sale_refunds_business_id_idempotency_key_key;

create function korvel.take_refunds(p_refunds jsonb, p_branches uuid[]) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  refused jsonb;
begin
  with given as materialized (
    select refund, refund ->> 'id' as id, sale.id is not null and sale.branch_id = any(p_branches) as is_known,
      (refund ->> 'businessId')::uuid as business, (refund ->> 'branchId')::uuid as branch,
      (refund ->> 'amount')::numeric as amount, sale.total,
      -- With those of the same batch that come before it.
      sum((refund ->> 'amount')::numeric) over (
        partition by refund ->> 'transactionId', refund ->> 'deviceId' order by place
      ) as asked,
      (
        select coalesce(sum(other.amount), 0) from public.korvel_sale_refunds other
        where other.business_id = sale.business_id and other.branch_id = sale.branch_id
          and other.transaction_local_id = sale.local_id and other.device_id is not distinct from refund ->> 'deviceId'
          and other.local_id not in (select again ->> 'id' from jsonb_array_elements(p_refunds) again)
      ) as paid_back
    from jsonb_array_elements(coalesce(p_refunds, '[]')) with ordinality list(refund, place)
    left join public.korvel_transactions sale on sale.business_id = (refund ->> 'businessId')::uuid
      and sale.branch_id = (refund ->> 'branchId')::uuid and sale.local_id = refund ->> 'transactionId'
  ), judged as materialized (
    select given.*, case
      when not is_known then 'The sale of this refund is not known yet.'
      when exists (
        select from public.korvel_sale_refunds other
        where other.business_id = business and other.branch_id = branch
          and other.transaction_local_id = refund ->> 'transactionId' and other.device_id is not distinct from refund ->> 'deviceId'
          and other.idempotency_key = refund ->> 'idempotencyKey' and other.local_id <> given.id
      ) then 'These goods were paid back already.'
      when amount <= 0 or paid_back + asked > total + 0.011 then 'More would be paid back than was paid.'
      when abs(korvel.sum_of(refund -> 'tenderAllocations', 'amount') - amount) > 0.011
        then 'The tenders of this refund do not add up to its amount.'
    end as fault
    from given
  ), written as (
    insert into public.korvel_sale_refunds (
      business_id, branch_id, local_id, transaction_local_id, amount, idempotency_key, device_id, created_by, created_at,
      record_payload
    )
    select business, branch, id, refund ->> 'transactionId', amount, refund ->> 'idempotencyKey', refund ->> 'deviceId',
      auth.uid(), least((refund ->> 'createdAt')::timestamptz, now()), refund - 'syncStatus'
    from judged where fault is null order by business, branch, id
    on conflict do nothing
  )
  select
    coalesce(jsonb_agg(jsonb_build_object('kind', 'refund', 'id', id, 'error', fault)) filter (where fault is not null), '[]')
  into refused from judged;
  return refused;
end
$$;

create or replace function public.korvel_sync_pos_batch(
  p_transactions jsonb default '[]', p_refunds jsonb default '[]', p_events jsonb default '[]',
  p_payment_intents jsonb default '[]', p_epochs jsonb default '{}'
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  own uuid[] := array(select korvel.selling_branches());
  failures jsonb := '[]';
  accepted_sales jsonb;
  accepted_refunds jsonb;
  accepted_intents jsonb;
  refused jsonb;
begin
  perform korvel.require_epoch(branch.business_id, branch.id, epoch.value::bigint)
  from jsonb_each_text(p_epochs) epoch join public.korvel_branches branch on branch.id::text = epoch.key
  where branch.id = any(own);

  -- Of two with one key the first is the sale, here and in earlier batches.
  with given as materialized (
    select sale, place, sale ->> 'id' as id, (sale ->> 'businessId')::uuid as business, (sale ->> 'branchId')::uuid as branch
    from jsonb_array_elements(coalesce(p_transactions, '[]')) with ordinality list(sale, place)
  ), judged as materialized (
    select given.*, case
      when not exists (
        select from public.korvel_branches known where known.id = branch and known.business_id = business and branch = any(own)
      ) then 'You may not sell for this branch.'
      when stored.id is not null then 'This payment was settled already, as ' || stored.receipt_number || '.'
      when row_number() over (partition by business, sale ->> 'idempotencyKey' order by place) > 1
        then 'This payment was settled already.'
      else korvel.fault_of_sale(sale)
    end as fault
    from given
    -- Each looked up by its key: joined plainly, all sales of all years are read for every upload.
    left join lateral (
      select known.id, known.receipt_number from public.korvel_transactions known
      where known.business_id = business and known.idempotency_key = sale ->> 'idempotencyKey' and known.local_id <> given.id
      limit 1
    ) stored on true
  ), written as (
    insert into public.korvel_transactions as stored (
      business_id, branch_id, local_id, receipt_number, customer_id, status, subtotal, discount_total, tax_total, total,
      payment_method, payment_details, items, operational_order_id, pos_unit_id, shift_id, device_id, record_payload,
      idempotency_key, created_by, completed_at, created_at, updated_at
    )
    select business, branch, id, sale ->> 'receiptNumber', sale ->> 'customerId', sale ->> 'status',
      (sale ->> 'subtotal')::numeric, coalesce((sale ->> 'discountTotal')::numeric, 0),
      coalesce((sale ->> 'taxTotal')::numeric, 0),
      (sale ->> 'total')::numeric, sale #>> '{payments,0,method}', sale -> 'payments', sale -> 'items',
      sale ->> 'operationalOrderId', sale ->> 'posUnitId', sale ->> 'shiftId', sale ->> 'deviceId',
      sale - '{items,payments,syncStatus}'::text[], sale ->> 'idempotencyKey', auth.uid(),
      least((sale ->> 'createdAt')::timestamptz, now()), least((sale ->> 'createdAt')::timestamptz, now()),
      least((sale ->> 'updatedAt')::timestamptz, now())
    from judged where fault is null
    order by business, branch, id
    on conflict (business_id, branch_id, local_id) do update set
      status = excluded.status, payment_details = excluded.payment_details, record_payload = excluded.record_payload,
      updated_at = excluded.updated_at
    -- What was sold for how much stays; a void holds, whatever comes later from a till that has not heard of it.
    where stored.total = excluded.total and (stored.status <> 'voided' or excluded.status = 'voided')
      and (excluded.status = 'voided' or excluded.updated_at >= stored.updated_at)
      and stored.record_payload is distinct from excluded.record_payload
  )
  select
    coalesce(jsonb_agg(id) filter (where fault is null), '[]'),
    coalesce(
      jsonb_agg(jsonb_build_object('kind', 'transaction', 'id', id, 'error', fault)) filter (where fault is not null), '[]'
    )
  into accepted_sales, refused from judged;
  failures := failures || refused;

  refused := korvel.take_refunds(p_refunds, own);
  select coalesce(jsonb_agg(refund -> 'id'), '[]') into accepted_refunds
  from jsonb_array_elements(coalesce(p_refunds, '[]')) refund
  where not jsonb_path_exists(refused, '$[*] ? (@.id == $id)', jsonb_build_object('id', refund -> 'id'));
  failures := failures || refused;

  with judged as materialized (
    select intent, intent ->> 'id' as id, (intent ->> 'businessId')::uuid as business, (intent ->> 'branchId')::uuid as branch,
      exists (
        select from public.korvel_branches known
        where known.id = (intent ->> 'branchId')::uuid and known.business_id = (intent ->> 'businessId')::uuid
          and known.id = any(own)
      ) as is_allowed
    from jsonb_array_elements(coalesce(p_payment_intents, '[]')) intent
  ), written as (
    insert into public.korvel_payment_intents as stored (
      business_id, branch_id, local_id, order_id, draft_local_id, method, amount, status, reference_number, failure_reason,
      offline_allowed, device_id, created_by, idempotency_key, created_at, updated_at, record_payload
    )
    select business, branch, id, intent ->> 'orderId', intent ->> 'draftId', intent ->> 'method',
      (intent ->> 'amount')::numeric, intent ->> 'status', intent ->> 'referenceNumber', intent ->> 'failureReason',
      coalesce((intent ->> 'offlineAllowed')::boolean, true), intent ->> 'deviceId', auth.uid(), intent ->> 'idempotencyKey',
      least((intent ->> 'createdAt')::timestamptz, now()), least((intent ->> 'updatedAt')::timestamptz, now()), intent
    from judged where is_allowed order by business, branch, id
    on conflict (business_id, branch_id, local_id) do update set
      status = excluded.status, reference_number = excluded.reference_number, failure_reason = excluded.failure_reason,
      updated_at = excluded.updated_at, record_payload = excluded.record_payload
    where excluded.updated_at >= stored.updated_at and stored.record_payload is distinct from excluded.record_payload
  )
  select
    coalesce(jsonb_agg(id) filter (where is_allowed), '[]'),
    coalesce(
      jsonb_agg(jsonb_build_object('kind', 'payment intent', 'id', id, 'error', 'You may not sell for this branch.'))
        filter (where not is_allowed), '[]'
    )
  into accepted_intents, refused from judged;
  failures := failures || refused;

  return jsonb_build_object(
    'acceptedTransactionIds', accepted_sales, 'acceptedRefundIds', accepted_refunds, 'acceptedEventIds', '[]'::jsonb,
    'acceptedPaymentIntentIds', accepted_intents, 'failures', failures
  );
end
$$;

-- Of what was paid back, a hand-over counts what the sale still had to give. Beyond that the owner looks: it may be money that
-- was paid out twice, or money that somebody took.
create function korvel.refund_due(p_refund public.korvel_sale_refunds) returns numeric
language sql stable set search_path = '' as $$
  select least(p_refund.amount, greatest(0, case when sale.status = 'voided' then 0 else sale.total end - (
    select coalesce(sum(earlier.amount), 0) from public.korvel_sale_refunds earlier
    where earlier.business_id = sale.business_id and earlier.branch_id = sale.branch_id
      and earlier.transaction_local_id = sale.local_id
      and (earlier.created_at, earlier.local_id) < (p_refund.created_at, p_refund.local_id)
  )))
  from public.korvel_transactions sale
  where sale.business_id = p_refund.business_id and sale.branch_id = p_refund.branch_id
    and sale.local_id = p_refund.transaction_local_id
$$;
