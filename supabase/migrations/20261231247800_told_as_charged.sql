-- A customer reads beforehand what the till will charge: tax that is added to the prices and a service charge were left out. The sum is
-- worked out by one function, the till's. Here stands what it goes by: the shop's own rules, and what a till has agreed on since.
alter table public.korvel_online_orders add terms jsonb not null default '{}', add paid_total numeric not null default 0;
alter table public.korvel_distribution_orders add terms jsonb not null default '{}';

-- Of the business's settings those that stand on each of its receipts.
create function korvel.terms_of_sale(p_business_id uuid, p_way text) returns jsonb language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'orderType', case p_way when 'store_delivery' then 'delivery' else 'take_out' end,
    'rules', (
      select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(settings -> 'receiptProfile')
      where value <> 'null' and key in (
        'serviceChargeEnabled', 'serviceChargeRate', 'serviceChargeName', 'serviceChargeApplyTo', 'taxEnabled', 'taxRate',
        'taxPriceMode', 'taxName', 'taxApplyToServiceCharge', 'vatStatus'
      )
    )
  ) from public.korvel_businesses where id = p_business_id
$$;

create function korvel.terms_of_order(p_order_id uuid) returns jsonb language sql stable set search_path = '' as $$
  select coalesce((
    select terms from public.korvel_online_orders where id = p_order_id
    union all select terms from public.korvel_distribution_orders where id = p_order_id
    limit 1
  ), '{}')
$$;

create function korvel.paid_on(p_order jsonb) returns numeric language sql immutable set search_path = '' as $$
  select coalesce(sum((payment ->> 'amount')::numeric + coalesce((payment ->> 'allowance')::numeric, 0)), 0)
  from jsonb_array_elements(p_order -> 'payments') payment
$$;

-- As the tills of the branch have it by now: each fee and each discount by the name that the till gave it. Whose card a discount is for is
-- nobody's business here, and one that was taken off again is null.
create function korvel.terms_by_now(p_before jsonb, p_order jsonb) returns jsonb
language sql immutable set search_path = '' as $$
  select (p_before - '{discount,minimumTotal}'::text[]) || jsonb_strip_nulls(coalesce(jsonb_object_agg(
    name, case name when 'discount' then nullif(value, 'null') - '{name,idNumber}'::text[] else value end
  ), '{}')) || jsonb_build_object('charges', (
    select coalesce(jsonb_agg(jsonb_build_object(
      'label', coalesce(line #> '{charge,label}', line -> 'name'), 'amount', round((line ->> 'quantity')::numeric * price, 2)
    ) order by (line ->> 'seq')::numeric, place collate "C"), '[]')
    from korvel.standing_lines(p_order) where line ? 'charge'
  ))
  from (
    select distinct on (name) name, said.value
    from jsonb_array_elements(p_order -> 'changes') change, jsonb_each(change -> 'set') said (name, value)
    where not change ? 'of' and name in ('orderType', 'rules', 'discount', 'minimumTotal') and jsonb_typeof(change -> 'set') = 'object'
    order by name, (change ->> 'seq')::numeric desc, change ->> 'id' collate "C" desc
  ) last
$$;

-- The functions are as they were otherwise.
create function pg_temp.change_function(p_name text, p_changes text[]) returns void language plpgsql as $$
declare
  body text := pg_get_functiondef(p_name::regproc);
  change text[];
begin
  foreach change slice 1 in array p_changes loop
    if strpos(body, change[1]) = 0 then
      raise exception '% has changed: %', p_name, change[1];
    end if;
    body := replace(body, change[1], change[2]);
  end loop;
  execute body;
end
$$;

select pg_temp.change_function('public.korvel_online_storefront', array[
  ['''publications'', korvel.shelf(store, '''', 0),', '''terms'', jsonb_build_object(
        ''pickup'', korvel.terms_of_sale(store.business_id, ''pickup''),
        ''store_delivery'', korvel.terms_of_sale(store.business_id, ''store_delivery''),
        ''courier'', korvel.terms_of_sale(store.business_id, ''courier'')
      ),
      ''publications'', korvel.shelf(store, '''', 0),'],
  -- A page that was opened before sends none.
  ['abs((p_request ->> ''total'')::numeric - goods - fee) > 0.005', 'abs((p_request ->> ''total'')::numeric - goods - fee) > 0.005
    or p_request -> ''terms'' <> korvel.terms_of_sale(store.business_id, way)'],
  ['subtotal, delivery_fee, total, expires_at', 'subtotal, delivery_fee, total, terms, expires_at'],
  ['goods, fee, goods + fee,', 'goods, fee, goods + fee, korvel.terms_of_sale(store.business_id, way),']
]);
select pg_temp.change_function('public.korvel_distribution_storefront', array[
  ['''products'', korvel.wholesale_shelf(store, '''', 0),', '''terms'', korvel.terms_of_sale(store.business_id, null),
      ''products'', korvel.wholesale_shelf(store, '''', 0),'],
  ['abs((p_request ->> ''total'')::numeric - goods) > 0.005', 'abs((p_request ->> ''total'')::numeric - goods) > 0.005
    or p_request -> ''terms'' <> korvel.terms_of_sale(store.business_id, null)'],
  ['delivery_notes, requested_subtotal
  )', 'delivery_notes, requested_subtotal, terms
  )'],
  ['''deliveryNotes''), ''''), 500), goods
', '''deliveryNotes''), ''''), 500), goods,
    korvel.terms_of_sale(store.business_id, null)
']
]);
select pg_temp.change_function('korvel.online_order', array[
  ['''paymentStatus'', payment_status,', '''paymentStatus'', payment_status, ''terms'', terms, ''paid'', paid_total,']
]);
select pg_temp.change_function('korvel.distribution_order', array[
  ['''businessName'', business_name,', '''businessName'', business_name, ''terms'', terms,']
]);
select pg_temp.change_function('korvel.open_shop_order', array[
  ['jsonb_strip_nulls(p_details)', 'jsonb_strip_nulls(p_details || korvel.terms_of_order(p_order_id))']
]);
select pg_temp.change_function('korvel.follow_online_order', array[
  ['(
    select coalesce(sum((payment ->> ''amount'')::numeric + coalesce((payment ->> ''allowance'')::numeric, 0)), 0)
    from jsonb_array_elements(new.record -> ''payments'') payment
  )', 'korvel.paid_on(new.record)'],
  ['  fees numeric;', '  fees numeric;
  discounts numeric;'],
  ['filter (where line ? ''charge''), 0)
  into goods, fees', 'filter (where line ? ''charge'' and price > 0), 0),
    -coalesce(sum(round((line ->> ''quantity'')::numeric * price, 2)) filter (where line ? ''charge'' and price < 0), 0)
  into goods, fees, discounts'],
  ['set status = ''cancelled'', updated_at = now(),', 'set status = ''cancelled'', updated_at = now(), paid_total = paid,'],
  ['delivery_fee = fees, total = greatest(0, goods + fees), updated_at = now(),', 'delivery_fee = fees, discount_total = discounts,
    total = greatest(0, goods + fees - discounts), updated_at = now(), terms = korvel.terms_by_now(terms, new.record),
    paid_total = paid,'],
  ['paid >= goods + fees then', 'paid >= goods + fees - discounts then']
]);

update public.korvel_online_orders wanted set paid_total = korvel.paid_on(known.record) from public.korvel_orders known
where known.business_id = wanted.business_id and known.id = wanted.id and jsonb_array_length(known.record -> 'payments') > 0;
-- What is still to be paid is charged by these rules.
update public.korvel_online_orders set terms = korvel.terms_of_sale(business_id, fulfilment_method), updated_at = now()
where payment_status = 'unpaid' and status not in ('completed', 'rejected', 'cancelled', 'refunded');
update public.korvel_distribution_orders set terms = korvel.terms_of_sale(business_id, null), updated_at = now()
where status not in ('reconciled', 'rejected', 'cancelled');
