-- A till whose answer got lost asks for the reward again: it gets the code that is open already, and no points are put aside
-- twice.

create or replace function public.korvel_redeem_customer_program_reward_at_pos(
  p_enrollment_id uuid, p_catalog_item_id text
) returns public.korvel_reward_claims language plpgsql security definer set search_path = '' as $$
declare
  card public.korvel_customer_program_enrollments;
  claim public.korvel_reward_claims;
begin
  select * into card from public.korvel_customer_program_enrollments
  where business_id = any(array(select korvel.places())) and id = p_enrollment_id
    and branch_id in (select korvel.may('loyalty.manage', 'pos.use'));
  if card.id is null then
    raise exception 'branch_access_denied' using errcode = '42501';
  end if;
  perform korvel.hold_claims(card.customer_id);
  select * into claim from public.korvel_reward_claims open
  where business_id = card.business_id and enrollment_id = card.id and item_id = p_catalog_item_id
    and korvel.is_open(open)
  order by created_at limit 1;
  if claim.id is not null then
    return claim;
  end if;
  return korvel.claim_card_reward(card, p_catalog_item_id);
end
$$;
