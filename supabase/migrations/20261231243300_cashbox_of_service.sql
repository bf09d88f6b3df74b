-- Whoever was let in as "Customer Service" before has the rights of then: they take money, too, and have to hand it over.
update public.korvel_role_permission_overrides set permissions = array_append(permissions, 'remittance.submit'), updated_at = now()
where role_id = 'customer_service' and 'pos.use' = any(permissions) and 'remittance.submit' <> all(permissions);
