-- The stock of an item was looked for by its own id, which every item has: nothing could be put aside once two were in stock.
create or replace function public.plenbo_reserve_quotation_stock(p_branch_id uuid, p_quotation_id uuid, p_line_ids text[]) returns integer
language plpgsql security definer set search_path = '' as $$
declare
  wanted public.korvel_orders;
  short record;
  places text[];
begin
  perform korvel.need(p_branch_id, 'jobs.manage');
  -- One after another for the whole branch: what is free follows from all of them.
  perform pg_advisory_xact_lock(hashtextextended('stock put aside in ' || p_branch_id, 0));
  select * into wanted from public.korvel_orders
  where branch_id = p_branch_id and id = p_quotation_id and record ->> 'kind' = 'quotation' for update;
  if wanted.id is null then
    raise exception 'This quotation has yet to reach the cloud. Try again in a moment.' using errcode = '42501';
  elsif korvel.quotation_status(wanted.record) <> 'accepted' then
    raise exception 'Stock is put aside for accepted quotations.';
  end if;
  select goods.name, free into short from (
    select min(name) as name, product_id, variant_id, sum(quantity) as quantity from korvel.goods_on_paper(wanted.record)
    where not is_held and place = any(p_line_ids) group by product_id, variant_id
  ) goods
  cross join lateral (
    select greatest(0, coalesce((
      select current_stock from public.korvel_inventory
      where business_id = wanted.business_id and branch_id = p_branch_id
        and local_id = goods.product_id || ':' || coalesce(goods.variant_id::text, 'base')
    ), 0) - korvel.promised(wanted.business_id, p_branch_id, goods.product_id, goods.variant_id)) as free
  ) level
  where free < quantity limit 1;
  if found then
    raise exception 'Only % of % is available.', trim_scale(short.free), short.name;
  end if;
  places := array(select place from korvel.goods_on_paper(wanted.record) where not is_held and place = any(p_line_ids));
  if places <> '{}' then
    perform korvel.add_to_order(wanted, 'changes', jsonb_build_object('of', places, 'set', '{"held": true}'::jsonb));
  end if;
  return cardinality(places);
end
$$;
