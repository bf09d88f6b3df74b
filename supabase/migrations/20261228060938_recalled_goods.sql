-- Goods that are called back come back as far as they are still there: what the other branch has sold of them is sold. What
-- was called back before this was said comes back whole, as it did.
alter table public.korvel_inventory_transfers
  -- What went back from the branch that had received it, by line.
  add returned jsonb;

create or replace function korvel.keep_to_own_side() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  own constant uuid[] := array(select korvel.may('inventory.manage'));
  sends constant boolean := new.source_branch_id = any(own);
  -- Goods that leave the workspace are received by nobody else.
  receives constant boolean := coalesce(new.target_branch_id, new.source_branch_id) = any(own);
  of_sender boolean;
  of_receiver boolean;
begin
  if auth.uid() is null then
    return new;
  end if;
  if tg_op = 'INSERT' then
    -- Whoever asks for goods makes the record for the branch that has them.
    of_sender := new.kind <> 'order_request' or new.dispatched_at is not null;
    of_receiver := new.received_at is not null or not of_sender;
  else
    if (new.business_id, new.source_branch_id, new.target_branch_id, new.kind, new.created_at, new.created_by)
      is distinct from
      (old.business_id, old.source_branch_id, old.target_branch_id, old.kind, old.created_at, old.created_by)
    then
      raise exception 'A transfer keeps its branches.' using errcode = '42501';
    end if;
    of_sender := (
      new.items, new.processing_at, new.dispatched_at, new.cancelled_at, new.confirmed, new.resolution,
      new.resolution_comment, new.resolved_at, new.resolved_by, new.delivery_proof_note, new.returned
    ) is distinct from (
      old.items, old.processing_at, old.dispatched_at, old.cancelled_at, old.confirmed, old.resolution,
      old.resolution_comment, old.resolved_at, old.resolved_by, old.delivery_proof_note, old.returned
    );
    of_receiver := (new.received_at, new.received_by, new.received)
      is distinct from (old.received_at, old.received_by, old.received);
  end if;
  -- Goods that go back leave the shelf of the branch that had received them.
  if new.resolution in ('recall', 'pull_out') and (
    tg_op = 'INSERT' or (new.resolution, new.returned) is distinct from (old.resolution, old.returned)
  ) then
    of_receiver := true;
  end if;
  if of_sender and not sends then
    raise exception 'Only the sending branch can do this.' using errcode = '42501';
  end if;
  if of_receiver and not receives then
    raise exception 'Only the receiving branch can do this.' using errcode = '42501';
  end if;
  return new;
end
$$;

create or replace function korvel.stock_of_transfer(t public.korvel_inventory_transfers)
returns table (
  branch_id uuid, product_id uuid, variant_id uuid, lot_id text, quantity numeric, meters numeric, details jsonb
)
language sql stable set search_path = '' as $$
  with lines as (
    select line, t.received -> (line ->> 'id') as got, coalesce((line ->> 'metersPerUnit')::numeric, 0) as meters,
      case when t.resolution in ('recall', 'pull_out') then
        coalesce(t.returned -> (line ->> 'id'), t.received -> (line ->> 'id'))
      end as back
    from jsonb_array_elements(case jsonb_typeof(t.items) when 'array' then t.items else '[]' end) line
  ), moved as (
    -- Whatever was received has left, even if the sender took it for cancelled.
    select t.source_branch_id as branch, line ->> 'sourceProductId' as product, line ->> 'sourceVariantId' as variant,
      -1 as factor, (line ->> 'sentQuantity')::numeric as quantity, meters, line -> 'lots' as lots, false as opens
    from lines where t.dispatched_at is not null and (t.cancelled_at is null or t.received_at is not null)
    union all
    select t.target_branch_id, got ->> 'productId', got ->> 'variantId', 1, (got ->> 'quantity')::numeric, meters,
      got -> 'lots', true
    from lines where t.received_at is not null and t.target_branch_id is not null
    union all
    select t.target_branch_id, got ->> 'productId', got ->> 'variantId', -1, (back ->> 'quantity')::numeric, meters,
      back -> 'lots', false
    from lines where t.received_at is not null and t.target_branch_id is not null and back is not null
    union all
    select t.source_branch_id, line ->> 'sourceProductId', line ->> 'sourceVariantId', 1, (back ->> 'quantity')::numeric,
      meters, (
        -- A batch that only the label of the transfer has named is none of the sender's.
        select jsonb_agg(lot) from jsonb_array_elements(back -> 'lots') lot where lot ->> 'lotId' <> line ->> 'id'
      ), false
    from lines where t.received_at is not null and back is not null
  ), known as (
    select moved.*, korvel.uuid_or_null(product) as product_id, korvel.uuid_or_null(variant) as variant_id from moved
    where korvel.uuid_or_null(product) is not null and quantity is not null
  )
  select branch, product_id, variant_id, null, factor * quantity, factor * quantity * meters, null from known
  union all
  select branch, product_id, variant_id, lot ->> 'lotId', factor * (lot ->> 'quantity')::numeric, 0,
    case when opens then lot - '{lotId,quantity}'::text[]
      || jsonb_build_object('source', 'transfer', 'sourceId', t.id, 'receivedAt', t.received_at) end
  from known cross join lateral jsonb_array_elements(
    case jsonb_typeof(lots) when 'array' then lots else '[]' end
  ) lot
$$;
