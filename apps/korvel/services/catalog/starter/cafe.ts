// The goods of a café: what its guests order, then what stands behind and beside its counter. Supplies have
// no price of their own.
export const cafeShelves = `
# Hot Coffee | coffee | made to order
Espresso | | cup | 70
Kapeng Barako | 8 oz | cup | 65
Americano | 8 oz | cup | 90
Cappuccino | 8 oz | cup | 115
Café Latte | 8 oz | cup | 115
Spanish Latte | 8 oz | cup | 130
Caramel Macchiato | 8 oz | cup | 140
Café Mocha | 8 oz | cup | 135

# Iced Coffee | cup | made to order
Iced Americano | 16 oz | cup | 105
Iced Latte | 16 oz | cup | 130
Iced Spanish Latte | 16 oz | cup | 145
Iced Caramel Macchiato | 16 oz | cup | 155
Iced Mocha | 16 oz | cup | 150
Coffee Jelly Frappe | 16 oz | cup | 165

# Other Drinks | cup | made to order
Tsokolate | 8 oz | cup | 95
Hot Tea | 8 oz | cup | 60
Iced Matcha Latte | 16 oz | cup | 155
Cookies and Cream Frappe | 16 oz | cup | 165
Brown Sugar Milk Tea | 16 oz | cup | 110
House Iced Tea | 16 oz | glass | 60

# Meals and Snacks | meal | made to order
Tapsilog | | plate | 165
Longsilog | | plate | 145
Chicken Adobo Rice Meal | | plate | 160
Tuna Pesto Pasta | | plate | 175
Clubhouse Sandwich | | plate | 165
French Fries | | plate | 90

# Pastries | cake
Butter Croissant | | pcs | 85
Ensaymada | | pcs | 60
Cinnamon Roll | | pcs | 95
Banana Bread | | slice | 65
Chocolate Chip Cookie | | pcs | 55
Blueberry Muffin | | pcs | 80
Basque Cheesecake | | slice | 165
Chocolate Cake | | slice | 150
Ube Cheese Pandesal | | pcs | 35
Ham and Cheese Sandwich | | pcs | 120

# Bottled Drinks | cup
Mineral Water | 350 mL | bottle | 25
Sparkling Water | 330 mL | can | 65
Cold Brew | 330 mL | bottle | 160
Cola | 330 mL | can | 55
Fresh Calamansi Juice | 330 mL | bottle | 85

# Coffee Beans | coffee
House Blend Beans | 250 g | pack | 290
House Blend Beans | 1 kg | pack | 980
Barako Beans, Cavite | 250 g | pack | 240
Barako Beans, Cavite | 1 kg | pack | 820
Ground Barako, Drip | 250 g | pack | 245
Decaf Beans | 250 g | pack | 380

# Milk and Cream | milk
Fresh Milk, Barista | 1 L | pack |
Oat Milk, Barista | 1 L | pack |
Soy Milk | 1 L | pack |
Whipping Cream | 1 L | pack |
Condensed Milk | 300 mL | can |
Evaporated Milk | 370 mL | can |

# Syrups and Powders | bottle
Vanilla Syrup | 750 mL | bottle |
Caramel Syrup | 750 mL | bottle |
Hazelnut Syrup | 750 mL | bottle |
Brown Sugar Syrup | 1 L | bottle |
Simple Syrup | 1 L | bottle |
Caramel Sauce | 1.2 kg | bottle |
Dark Chocolate Sauce | 1.2 kg | bottle |
Matcha Powder | 100 g | pack |
Cocoa Powder | 500 g | pack |
Frappe Base | 1 kg | pack |
Tapioca Pearls | 1 kg | pack |
Black Tea Leaves | 500 g | pack |
White Sugar Sticks | 100 × 5 g | pack |

# Cups and Packaging | cup
Paper Cup | 8 oz × 50 | sleeve |
Paper Cup | 12 oz × 50 | sleeve |
Paper Cup Lid | 80 mm × 50 | sleeve |
Plastic Cup | 12 oz × 50 | sleeve |
Plastic Cup | 16 oz × 50 | sleeve |
Plastic Cup | 22 oz × 50 | sleeve |
Dome Lid | 95 mm × 50 | sleeve |
Cup Sleeve, Kraft | 50 pcs | pack |
Paper Straw | 100 pcs | pack |
Boba Straw | 100 pcs | pack |
Two-Cup Carrier | 50 pcs | pack |
Kraft Bag | 50 pcs | pack |
Table Napkin | 100 pcs | pack |
`;
