-- What customers ordered before that and have yet to pay stands at the tills by the same rules: the list of open bills and the rider
-- named less than the cart then asked for.
update public.korvel_distribution_orders wanted set terms = korvel.terms_of_sale(wanted.business_id, null), updated_at = now()
from public.korvel_orders known
where known.business_id = wanted.business_id and known.id = wanted.id and wanted.terms = '{}' and wanted.status = 'reconciled'
  and known.record -> 'payments' = '[]';

update public.korvel_orders set record = jsonb_set(record, '{changes}', (record -> 'changes') || jsonb_build_object(
  'id', id || ':rules', 'seq', 1, 'at', to_char(now() at time zone 'utc', 'YYYY-MM-DD"T"HH24:MI:SS.MS"Z"'), 'deviceId', 'cloud',
  'set', jsonb_build_object('rules', korvel.terms_of_order(id) -> 'rules')
))
where record ->> 'kind' = 'online' and record -> 'payments' = '[]' and korvel.terms_of_order(id) ? 'rules'
  and not jsonb_path_exists(record, 'lax $.changes[*].set.rules');
