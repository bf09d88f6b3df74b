-- What is left of a batch leaves the stock once: two devices that were apart closed the same one, one of them as waste and the other
-- as a meal of the staff, and took its servings twice.
create unique index korvel_batch_closed_once on public.korvel_inventory_movements (business_id, branch_id, source_id)
  where source_id like 'batch:%:closed';
