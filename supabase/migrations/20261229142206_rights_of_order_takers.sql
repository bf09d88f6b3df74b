-- Whoever takes orders at the tables takes their money and hands it over. Old debts are paid, and points given by hand, at the counter.
delete from korvel.role_rights where role_id = 'order_taker' and right_key not in ('pos.use', 'remittance.submit');
