-- What is sold on paper: quotations, what follows from them, and the papers themselves.
select korvel.declare_right('quotations.create', '{branch_sales_manager}'),
  korvel.declare_right('quotations.manage', '{branch_sales_manager}'),
  korvel.declare_right('jobs.manage', '{branch_sales_manager}'),
  korvel.declare_right('receivables.manage', '{branch_sales_manager}');

alter table public.korvel_customers add legal_name text, add tin text;
alter table public.korvel_products add pricing_mode text, add markup_percent numeric check (markup_percent between 0 and 1e9),
  add tax_mode text, add model_number text, add tracks_serials boolean;

select korvel.record_table('korvel_documents', 'documents', '{
  "read": ["customers.manage"], "add": ["quotations.create", "receivables.manage"],
  "change": ["quotations.create", "receivables.manage"], "remove": ["receivables.manage"]
}', 'customers');
select korvel.grow('korvel_documents', '{
  "events": {"acknowledged": ["receivables.manage"], "cancelled": ["receivables.manage"]}
}');
select korvel.record_table('korvel_document_templates', 'documents', '{
  "read": ["customers.manage"], "add": ["quotations.manage"], "change": [], "remove": []
}', 'customers');
select korvel.record_table('korvel_public_links', 'documents', '{
  "read": ["customers.manage"], "add": ["quotations.create", "receivables.manage", "bills.manage"],
  "change": ["quotations.create", "receivables.manage", "bills.manage"], "remove": []
}', 'customers');
alter table public.korvel_documents alter branch_id set not null;
alter table public.korvel_document_templates alter branch_id set not null;
alter table public.korvel_public_links alter branch_id set not null;
create index on public.korvel_documents (business_id, (record ->> 'sourceId'));
-- Of all businesses: nobody opens a second page at a customer's address.
create unique index on public.korvel_public_links ((record ->> 'token'));

-- What a customer has acknowledged is theirs as well: a tablet that deletes it without having heard of that has it again.
create function korvel.keep_acknowledged() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  claims constant text := current_setting('request.jwt.claims', true);
begin
  -- What stands in it was signed when it came.
  perform set_config('request.jwt.claims', '', true);
  insert into public.korvel_documents
  select former.* from former where jsonb_path_exists(record, '$.events[*] ? (@.kind == "acknowledged")');
  perform set_config('request.jwt.claims', coalesce(claims, ''), true);
  return null;
end
$$;
-- After `sync_delete`, so that devices hear last that it is there. A branch that is emptied, or a business that ends, loses all.
create trigger told_of_acknowledged after delete on public.korvel_documents referencing old table as former
  for each statement when (current_user = 'authenticated') execute function korvel.keep_acknowledged();

update korvel.kinds set grows = grows || jsonb_build_object(
  'changes', case jsonb_typeof(grows -> 'changes') when 'object' then grows -> 'changes' else '{}' end || '{
    "due": ["receivables.manage"], "waived": ["receivables.manage"], "instalments": ["receivables.manage"],
    "held": ["jobs.manage"]
  }',
  'sends', '{"job": ["quotations.create"]}'::jsonb,
  'payments', '{
    "payment": ["receivables.manage"], "credit": ["receivables.manage"], "adjustment": ["receivables.manage"]
  }'::jsonb,
  'issues', '["quotations.create"]'::jsonb,
  'answers', '{
    "sent": ["quotations.create"], "viewed": ["quotations.create"], "accepted": ["quotations.create"],
    "rejected": ["quotations.create"], "cancelled": ["quotations.manage"]
  }'::jsonb
) where table_name = 'korvel_orders';

-- Every device of the branch reads them: one that somebody wrote past the app must not keep the others away.
create function korvel.require_issues() returns trigger language plpgsql set search_path = '' as $$
begin
  if jsonb_path_exists(new.record, 'lax $.issues[*] ? (
      !(@.revision.type() == "number") || !(@.number.type() == "string") || !(@.shares.type() == "object")
        || !(@.details.type() == "object") || !(@.policy.type() == "object") || !(@.seq.type() == "number")
    )')
    or jsonb_path_exists(new.record, 'lax $.issues[*].shares.* ? (!(@.type() == "number"))')
    or jsonb_path_exists(new.record, 'lax $.answers[*] ? (
      !(@.of.type() == "string") || !(@.kind.type() == "string") || !(@.seq.type() == "number")
    )')
  then
    raise exception 'This is no quotation.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger a_whole_quotation before insert or update on public.korvel_orders
  for each row when (auth.uid() is not null and new.record ->> 'kind' = 'quotation') execute function korvel.require_issues();

-- What is paid on account in the office has no sale: who enters it has the right for that, which is asked for each payment.
create or replace function korvel.require_paid_receipts() returns trigger language plpgsql security definer set search_path = '' as $$
declare
  known constant jsonb := case tg_op when 'UPDATE' then old.record -> 'payments' else '[]' end;
  is_on_account constant boolean := new.record ->> 'kind' in ('quotation', 'receivable');
begin
  if new.branch_id in (select korvel.places()) and exists (
    select from jsonb_array_elements(new.record -> 'payments') paid
    where (paid ->> 'amount')::numeric > 0 and not coalesce(known, '[]') @> jsonb_build_array(
      jsonb_strip_nulls(jsonb_build_object('id', paid -> 'id', 'amount', paid -> 'amount'))
    ) and not (is_on_account and coalesce(paid ->> 'kind' = 'payment', false)) and not exists (
      select from public.korvel_transactions
      where business_id = new.business_id and branch_id = new.branch_id
        and local_id = coalesce(paid ->> 'transactionId', paid ->> 'saleId') and total >= (paid ->> 'amount')::numeric
        and new.id::text in (
          record_payload ->> 'advanceOrderId', record_payload ->> 'cateringBookingId', record_payload ->> 'operationalOrderId'
        )
    )
  ) then
    raise exception 'The receipt of this payment has yet to arrive.';
  end if;
  return new;
end
$$;

-- The terms of a branch's papers are also for who manages them.
do $$
declare
  command text[];
begin
  foreach command slice 1 in array '{{add,insert,with check},{change,update,using}}'::text[] loop
    execute format('drop policy %I on public.korvel_numbering_policies', command[1]);
    execute format(
      'create policy %I on public.korvel_numbering_policies for %s to authenticated %s (
         coalesce(branch_id, business_id) in (select korvel.may(''settings.manage'', ''store_profile.manage'', ''quotations.manage'')))',
      command[1], command[2], command[3]
    );
  end loop;
  update korvel.kinds set rights = rights || '{
    "add": ["settings.manage", "store_profile.manage", "quotations.manage"],
    "change": ["settings.manage", "store_profile.manage", "quotations.manage"]
  }' where table_name = 'korvel_numbering_policies';
end
$$;

-- Numbers.

-- A quotation is written at a customer's farm, and its number stands on paper for good: each device has some of the branch's in
-- store. None is given twice, and none comes back.
create table korvel.paper_numbers (
  business_id uuid not null,
  branch_id uuid not null,
  -- In which they count; 0 where the numbers never begin anew.
  year integer not null,
  -- Of twenty.
  first integer not null,
  device_id text not null,
  primary key (branch_id, year, first),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
alter table korvel.paper_numbers enable row level security;

-- Answers the first of the next twenty. `p_last`: the first of those that the device was given last, so that a lost answer is
-- repeated and leaves no gap. `p_start`: where the branch wants them to go on; never back.
create function public.korvel_take_paper_numbers(
  p_branch_id uuid, p_device_id text, p_year integer, p_last integer, p_start integer default 1
) returns integer language plpgsql security definer set search_path = '' as $$
declare
  dealt integer;
begin
  perform korvel.need(p_branch_id, 'quotations.create');
  perform pg_advisory_xact_lock(hashtextextended('paper numbers of ' || p_branch_id, 0));
  select min(first) into dealt from korvel.paper_numbers
  where branch_id = p_branch_id and year = p_year and device_id = left(p_device_id, 100) and first > coalesce(p_last, 0);
  if dealt is null then
    insert into korvel.paper_numbers (business_id, branch_id, year, first, device_id)
    select business_id, id, p_year, greatest(least(coalesce(p_start, 1), 1e8::integer), 1, (
      select max(first) + 20 from korvel.paper_numbers where branch_id = p_branch_id and year = p_year
    )), left(p_device_id, 100)
    from public.korvel_branches where id = p_branch_id
    returning first into dealt;
  end if;
  return dealt;
end
$$;
grant execute on function public.korvel_take_paper_numbers to authenticated;

-- Stock that is put aside.

-- What was accepted first counts, and else the newest: as on the devices.
create function korvel.issue_that_counts(p_order jsonb) returns jsonb language sql immutable set search_path = '' as $$
  select coalesce(
    (
      select issue from jsonb_array_elements(p_order -> 'answers') answer
      join jsonb_array_elements(p_order -> 'issues') issue on issue -> 'id' = answer -> 'of'
      where answer ->> 'kind' = 'accepted'
      order by (answer ->> 'seq')::numeric, answer ->> 'id' collate "C" limit 1
    ),
    (
      select issue from jsonb_array_elements(p_order -> 'issues') issue
      order by (issue ->> 'revision')::numeric desc, (issue ->> 'seq')::numeric desc, issue ->> 'id' collate "C" desc limit 1
    )
  )
$$;

-- What its lines take out of the stock when they leave, and whether they have left.
create function korvel.goods_on_paper(p_order jsonb)
returns table (place text, line_id text, name text, product_id uuid, variant_id uuid, quantity numeric, is_held boolean)
language sql immutable set search_path = '' as $$
  select coalesce(line ->> 'place', line ->> 'id'), line ->> 'id', line ->> 'name', korvel.uuid_or_null(line ->> 'productId'),
    korvel.uuid_or_null(line ->> 'variantId'), coalesce(line -> 'baseQuantity', line -> 'quantity')::numeric,
    exists (
      select from jsonb_array_elements(p_order -> 'changes') change
      where change -> 'set' ->> 'held' = 'true' and change -> 'of' ? coalesce(line ->> 'place', line ->> 'id')
    )
  from (select korvel.issue_that_counts(p_order) as issue) counting
  cross join jsonb_array_elements(p_order -> 'lines') line
  where issue -> 'shares' ? (line ->> 'id') and line ->> 'type' = 'product' and line ->> 'inventoryPolicy' = 'direct'
    and not korvel.has_left(p_order, korvel.uuid_or_null(line ->> 'id'))
    and not jsonb_path_exists(p_order, '$.answers[*] ? (@.kind == "cancelled")')
$$;

alter table public.korvel_orders add holds_stock boolean not null default false;
create function korvel.note_held() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  new.holds_stock := exists (select from korvel.goods_on_paper(new.record) where is_held);
  return new;
end
$$;
-- After the lists have grown.
create trigger note_held before insert or update on public.korvel_orders
  for each row when (new.record ->> 'kind' = 'quotation') execute function korvel.note_held();
create index korvel_orders_that_hold on public.korvel_orders (branch_id) where holds_stock;

create function korvel.put_aside(p_business_id uuid, p_branch_id uuid, p_product_id uuid, p_variant_id uuid) returns numeric
language sql stable set search_path = '' as $$
  select coalesce(sum(quantity), 0) from public.korvel_orders known, korvel.goods_on_paper(known.record) goods
  where known.business_id = p_business_id and known.branch_id = p_branch_id and known.holds_stock and is_held
    and product_id = p_product_id and variant_id is not distinct from p_variant_id
$$;

-- Nor is it promised to anybody else.
create or replace function korvel.promised(p_business_id uuid, p_branch_id uuid, p_product_id uuid, p_variant_id uuid)
returns numeric language sql stable set search_path = '' as $$
  select coalesce((
    select sum(requested_quantity) from public.korvel_distribution_order_lines line
    join public.korvel_distribution_orders wanted on wanted.id = line.order_id
    left join public.korvel_orders known on known.business_id = line.business_id and known.id = line.order_id
    where line.business_id = p_business_id and line.branch_id = p_branch_id and line.product_id = p_product_id
      and line.variant_id is not distinct from p_variant_id
      -- A request that nobody has answered keeps its goods for an hour.
      and case wanted.status when 'submitted' then wanted.submitted_at > now() - interval '1 hour'
        else wanted.status not in ('completed', 'rejected', 'cancelled') end
      -- A delivery may have brought other quantities: what the till takes for it counts.
      and not coalesce(korvel.is_called_off(known.record, line.id) or jsonb_array_length(known.record -> 'turns') > 0, false)
  ), 0) + korvel.put_aside(p_business_id, p_branch_id, p_product_id, p_variant_id) + coalesce(sum(line.quantity), 0)
  from public.korvel_online_order_lines line
  join public.korvel_online_orders wanted on wanted.id = line.order_id
  left join public.korvel_orders known on known.business_id = line.business_id and known.id = line.order_id
  where line.business_id = p_business_id and line.branch_id = p_branch_id and line.product_id = p_product_id
    and line.variant_id is not distinct from p_variant_id
    and case wanted.status
      when 'pending_store_approval' then wanted.expires_at > now()
      else wanted.status not in ('completed', 'rejected', 'cancelled', 'refunded')
    end
    and not coalesce(korvel.is_called_off(known.record, line.id) or korvel.has_left(known.record, line.id), false)
$$;

-- Compares and puts aside in one step: two tablets don't promise the same sack. Answers how many lines were put aside.
create function public.plenbo_reserve_quotation_stock(p_branch_id uuid, p_quotation_id uuid, p_line_ids text[]) returns integer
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
        and local_id = product_id || ':' || coalesce(variant_id::text, 'base')
    ), 0) - korvel.promised(wanted.business_id, p_branch_id, product_id, variant_id)) as free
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
grant execute on function public.plenbo_reserve_quotation_stock to authenticated;

-- What customers see and answer, by a link or the code on the paper.

-- An item that the cloud writes itself.
create function korvel.add_to_order(p_order public.korvel_orders, p_list text, p_item jsonb) returns void
language sql set search_path = '' as $$
  update public.korvel_orders set updated_at = clock_timestamp(), record = jsonb_set(
    record, array[p_list], coalesce(record -> p_list, '[]') || (jsonb_build_object(
      'id', gen_random_uuid(), 'at', to_char(now() at time zone 'utc', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"'), 'deviceId', 'cloud',
      'seq', 1 + coalesce((select max(seq::text::numeric) from jsonb_path_query(record, 'lax $.*[*].seq') seq), 0)
    ) || p_item)
  ) where business_id = p_order.business_id and id = p_order.id
$$;

-- Of the issue that counts. "open": its customer may answer.
create function korvel.quotation_status(p_order jsonb) returns text language sql stable set search_path = '' as $$
  select case
    when issue is null then 'draft'
    when jsonb_path_exists(p_order, '$.answers[*] ? (@.kind == "cancelled")') then 'cancelled'
    when told ? 'accepted' then 'accepted'
    when (
      select change -> 'set' ->> 'revising' from jsonb_array_elements(p_order -> 'changes') change
      where change -> 'set' ? 'revising' and (change ->> 'seq')::numeric > (issue ->> 'seq')::numeric
      order by (change ->> 'seq')::numeric desc, change ->> 'id' collate "C" desc limit 1
    ) is not null then 'revision_draft'
    when told ? 'rejected' then 'rejected'
    when until ~ '^\d{4}-\d\d-\d\d$' and until < to_char(now() at time zone 'Asia/Manila', 'YYYY-MM-DD') then 'expired'
    else 'open'
  end
  from korvel.issue_that_counts(p_order) issue
  cross join lateral (select issue #>> '{details,terms,validUntil}' as until) terms
  cross join lateral (
    select coalesce(jsonb_agg(answer -> 'kind'), '[]') as told from jsonb_array_elements(p_order -> 'answers') answer
    where answer -> 'of' = issue -> 'id'
  ) answers
$$;

create function korvel.open_link(p_token text, p_about text) returns public.korvel_public_links
language sql stable set search_path = '' as $$
  select link from public.korvel_public_links link
  where record ->> 'token' = trim(p_token) and length(trim(p_token)) >= 32 and record ->> 'about' = p_about
    and record ->> 'revokedAt' is null and record ->> 'expiresAt' > to_char(now() at time zone 'utc', 'YYYY-MM-DD"T"HH24:MI:SS')
$$;

-- The paper, never the record: that has costs and notes of the staff.
create function korvel.paper(p_business_id uuid, p_branch_id uuid, p_id uuid) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_build_object(
    'number', document.record -> 'number', 'date', document.record -> 'date', 'amount', document.record -> 'amount',
    'snapshot', document.record -> 'snapshot', 'template', template.record - 'createdBy' - 'seatId'
  )
  from public.korvel_documents document
  left join public.korvel_document_templates template on template.business_id = document.business_id
    and template.id = korvel.uuid_or_null(document.record ->> 'templateId')
  where document.business_id = p_business_id and document.branch_id = p_branch_id and document.id = p_id
$$;

create function public.plenbo_public_quotation_lookup(p_token text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  link constant public.korvel_public_links := korvel.open_link(p_token, 'quotation');
  wanted public.korvel_orders;
  issue jsonb;
  paper jsonb;
  status text;
begin
  select * into wanted from public.korvel_orders
  where business_id = link.business_id and branch_id = link.branch_id and id = korvel.uuid_or_null(link.record ->> 'recordId');
  issue := korvel.issue_that_counts(wanted.record);
  paper := korvel.paper(wanted.business_id, wanted.branch_id, korvel.uuid_or_null(issue ->> 'id'));
  if paper is null then
    return '{"error": "unavailable"}';
  end if;
  status := korvel.quotation_status(wanted.record);
  if status = 'open' and not exists (
    select from jsonb_array_elements(wanted.record -> 'answers') answer
    where answer -> 'of' = issue -> 'id' and answer ->> 'kind' = 'viewed'
  ) then
    -- Whoever is signed in here speaks for nobody.
    perform set_config('request.jwt.claims', '', true);
    perform korvel.add_to_order(wanted, 'answers', jsonb_build_object('kind', 'viewed', 'of', issue -> 'id'));
  end if;
  return paper || jsonb_build_object('issue', issue -> 'id', 'status', status);
end
$$;

-- `p_issue`: the one that the page has shown. Answers whether it was taken: false, where another counts by now.
create function public.plenbo_public_quotation_respond(
  p_token text, p_issue text, p_decision text, p_name text default null, p_method text default null,
  p_device_summary text default null, p_notes text default null
) returns boolean language plpgsql security definer set search_path = '' as $$
declare
  link constant public.korvel_public_links := korvel.open_link(p_token, 'quotation');
  wanted public.korvel_orders;
begin
  select * into wanted from public.korvel_orders
  where business_id = link.business_id and branch_id = link.branch_id and id = korvel.uuid_or_null(link.record ->> 'recordId')
  for update;
  if wanted.id is null then
    raise exception 'This quotation link is unavailable or expired.' using errcode = '42501';
  elsif octet_length(concat(p_name, p_method, p_device_summary, p_notes)) > 8192 then
    raise exception 'This is too long.';
  elsif p_decision is distinct from 'accepted' and p_decision is distinct from 'rejected' then
    raise exception 'Accept the quotation, or decline it.';
  elsif p_decision = 'accepted' and length(trim(coalesce(p_name, ''))) < 2 then
    raise exception 'Enter your full name before accepting.';
  elsif p_decision = 'rejected' and length(trim(coalesce(p_notes, ''))) < 3 then
    raise exception 'Tell the team why you are declining this quotation.';
  elsif korvel.issue_that_counts(wanted.record) ->> 'id' is distinct from p_issue
    or korvel.quotation_status(wanted.record) <> 'open' then
    return false;
  end if;
  perform set_config('request.jwt.claims', '', true);
  perform korvel.add_to_order(wanted, 'answers', jsonb_strip_nulls(jsonb_build_object(
    'kind', p_decision, 'of', p_issue, 'method', case p_method when 'qr' then 'qr' else 'secure_link' end,
    'name', nullif(trim(p_name), ''), 'deviceSummary', p_device_summary, 'notes', nullif(trim(p_notes), '')
  )));
  return true;
end
$$;

create function korvel.linked_statement(p_token text) returns public.korvel_documents
language plpgsql stable set search_path = '' as $$
declare
  link constant public.korvel_public_links := korvel.open_link(p_token, 'statement');
  found public.korvel_documents;
begin
  select * into found from public.korvel_documents
  where business_id = link.business_id and branch_id = link.branch_id and id = korvel.uuid_or_null(link.record ->> 'recordId')
    and record ->> 'type' = 'statement' and not jsonb_path_exists(record, '$.events[*] ? (@.kind == "cancelled")');
  if found.id is null then
    raise exception 'This link is unavailable or expired.' using errcode = '42501';
  end if;
  return found;
end
$$;

create function public.plenbo_public_statement_lookup(p_token text) returns jsonb
language sql stable security definer set search_path = '' as $$
  select korvel.paper(statement.business_id, statement.branch_id, statement.id) || jsonb_build_object(
    'isAcknowledged', jsonb_path_exists(statement.record, '$.events[*] ? (@.kind == "acknowledged")')
  )
  from korvel.linked_statement(p_token) statement
$$;

-- Once is enough: whoever presses again is told the same.
create function public.plenbo_public_acknowledge_statement(
  p_token text, p_name text, p_notes text default null, p_method text default null
) returns void language plpgsql security definer set search_path = '' as $$
declare
  statement public.korvel_documents := korvel.linked_statement(p_token);
begin
  if octet_length(concat(p_name, p_notes, p_method)) > 8192 then
    raise exception 'This is too long.';
  elsif length(trim(coalesce(p_name, ''))) < 2 then
    raise exception 'Enter your full name.';
  end if;
  select * into statement from public.korvel_documents
  where business_id = statement.business_id and id = statement.id for update;
  if jsonb_path_exists(statement.record, '$.events[*] ? (@.kind == "acknowledged")') then
    return;
  end if;
  perform set_config('request.jwt.claims', '', true);
  update public.korvel_documents set updated_at = clock_timestamp(), record = jsonb_set(
    record, '{events}', record -> 'events' || jsonb_build_object(
      'id', gen_random_uuid(), 'seq', 1 + jsonb_array_length(record -> 'events'), 'deviceId', 'cloud', 'kind', 'acknowledged',
      'at', to_char(now() at time zone 'utc', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"'),
      'details', jsonb_strip_nulls(jsonb_build_object(
        'name', trim(p_name), 'notes', nullif(trim(p_notes), ''), 'method', case p_method when 'qr' then 'qr' else 'secure_link' end
      ))
    )
  ) where business_id = statement.business_id and id = statement.id;
end
$$;
grant execute on function public.plenbo_public_quotation_lookup, public.plenbo_public_quotation_respond,
  public.plenbo_public_statement_lookup, public.plenbo_public_acknowledge_statement to anon, authenticated;
