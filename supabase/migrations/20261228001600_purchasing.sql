-- What a branch buys, and of whom.

select korvel.record_table('korvel_suppliers', 'purchasing', '{
  "read": ["purchase_orders.manage", "purchase_orders.create"], "add": ["purchase_orders.manage", "purchase_orders.create"],
  "change": ["purchase_orders.manage", "purchase_orders.create"], "remove": []
}', 'purchases');

select korvel.record_table('korvel_purchase_orders', 'purchasing', '{
  "read": ["purchase_orders.manage", "purchase_orders.create"], "add": ["purchase_orders.manage", "purchase_orders.create"],
  "change": ["purchase_orders.manage", "purchase_orders.create"], "remove": ["purchase_orders.delete"]
}', 'purchases');
select korvel.grow('korvel_purchase_orders', '{
  "lines": "change", "reservations": ["purchase_orders.manage"], "arrivals": ["purchase_orders.manage"],
  "handovers": ["purchase_orders.manage"],
  "changes": {
    "stage": ["purchase_orders.manage"], "expenseId": ["purchase_orders.manage"],
    "expenseDeductedCash": ["purchase_orders.manage"], "paidBy": ["purchase_orders.manage"],
    "paymentMethod": ["purchase_orders.manage"], "paymentNotes": ["purchase_orders.manage"],
    "remittanceDeductionId": ["purchase_orders.manage"], "undone": ["purchase_orders.manage"]
  }
}');
