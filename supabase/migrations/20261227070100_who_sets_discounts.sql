-- What a branch takes off for its members is set by those who manage it, as in the app: cashiers could give themselves, and
-- everybody, whatever they liked.
drop policy "right to insert" on public.korvel_member_discount_policies;
drop policy "right to update" on public.korvel_member_discount_policies;
drop policy "right to delete" on public.korvel_member_discount_policies;
select korvel.write_with_right('korvel_member_discount_policies', '{insert,update,delete}', '{settings.manage}');
