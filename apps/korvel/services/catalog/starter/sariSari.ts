// Goods of a neighbourhood store, as they are asked for. Category, icon; then a line each: name | size | unit | pesos, and what load costs the store.
export const sariSariShelves = `
# Bigas at Itlog | rice
Bigas, Regular Milled | | kg | 45
Bigas, Well Milled | | kg | 50
Bigas, Sinandomeng | | kg | 56
Bigas, Jasmine | | kg | 62
Malagkit | | kg | 78
Bigas, Sinandomeng | 5 kg | bag | 278
Bigas, Sinandomeng | 25 kg | sack | 1365
Itlog, Medium | | pcs | 8.5
Itlog, Large | | pcs | 9.5
Itlog na Maalat | | pcs | 15

# Canned Goods | can
Sardines in Tomato Sauce | 155 g | can | 27
Sardines in Tomato Sauce, Hot | 155 g | can | 28
Spanish Style Sardines | 155 g | can | 48
Corned Beef | 100 g | can | 34
Corned Beef | 150 g | can | 46
Corned Beef | 260 g | can | 74
Corned Tuna | 150 g | can | 36
Tuna Flakes in Oil | 155 g | can | 40
Tuna Afritada | 155 g | can | 38
Meat Loaf | 150 g | can | 28
Luncheon Meat | 350 g | can | 132
Vienna Sausage | 130 g | can | 49
Pork and Beans | 230 g | can | 34
Liver Spread | 85 g | can | 29
Fruit Cocktail | 432 g | can | 89
Whole Kernel Corn | 425 g | can | 62
Evaporada | 370 mL | can | 43
Condensada | 300 mL | can | 58
All-Purpose Cream | 250 mL | pack | 72
Gata (Coconut Milk) | 400 mL | can | 78

# Noodles at Pasta | meal
Instant Mami, Beef | 55 g | pack | 11
Instant Mami, Chicken | 55 g | pack | 11
Pancit Canton, Original | 60 g | pack | 17
Pancit Canton, Kalamansi | 60 g | pack | 17
Pancit Canton, Chili-Mansi | 60 g | pack | 17
Cup Noodles, Beef | 40 g | cup | 23
Cup Noodles, Bulalo | 70 g | cup | 36
Pancit Bihon | 227 g | pack | 32
Pancit Bihon | 454 g | pack | 60
Misua | 160 g | pack | 21
Sotanghon | 100 g | pack | 28
Spaghetti | 900 g | pack | 98
Elbow Macaroni | 400 g | pack | 49

# Pampalasa | bottle
Toyo (Soy Sauce) | 200 mL | pouch | 13
Toyo (Soy Sauce) | 350 mL | bottle | 25
Toyo (Soy Sauce) | 1 L | bottle | 56
Suka (Cane Vinegar) | 200 mL | pouch | 11
Suka (Cane Vinegar) | 350 mL | bottle | 21
Suka (Cane Vinegar) | 1 L | bottle | 45
Patis (Fish Sauce) | 150 mL | pouch | 14
Patis (Fish Sauce) | 350 mL | bottle | 32
Banana Ketchup | 320 g | bottle | 36
Oyster Sauce | 30 g | sachet | 9
Tomato Sauce | 250 g | pouch | 27
Spaghetti Sauce, Sweet Style | 250 g | pouch | 32
Mantika (Cooking Oil) | 200 mL | pouch | 24
Mantika (Cooking Oil) | 350 mL | bottle | 46
Mantika (Cooking Oil) | 1 L | bottle | 112
Asukal na Puti | 250 g | pack | 22
Asukal na Puti | | kg | 84
Asukal na Pula | 250 g | pack | 20
Asukal na Pula | | kg | 76
Asin, Iodized | 250 g | pack | 9
Asin, Iodized | 1 kg | pack | 28
Vetsin | 11 g | sachet | 3
Seasoning Granules | 8 g | sachet | 4
Pamintang Durog | 10 g | pack | 12
Pamintang Buo | 10 g | pack | 12
Beef Cube | 10 g | pcs | 8
Pork Cube | 10 g | pcs | 8
Sinigang Mix, Sampalok | 22 g | pack | 14
Sinigang Mix, Sampalok | 44 g | pack | 25
Breading Mix | 62 g | pack | 19
Harina (All-Purpose Flour) | | kg | 62
Mayonnaise | 80 mL | pouch | 31
Margarine | 100 g | tub | 36
Peanut Butter | 170 g | jar | 72
Bagoong Alamang | 250 g | jar | 68

# Bawang, Sibuyas at Gulay | carrot
Bawang | | kg | 150
Sibuyas na Pula | | kg | 160
Luya | | kg | 140
Kamatis | | kg | 90
Patatas | | kg | 115
Kalamansi | | kg | 100

# Kape at Gatas | coffee
3-in-1 Coffee, Original | 20 g | sachet | 9
3-in-1 Coffee, Brown | 27 g | sachet | 10
3-in-1 Coffee, White | 30 g | sachet | 11
Instant Coffee, Black | 2 g | stick | 3
Instant Coffee | 45 g | pouch | 64
Coffee Creamer | 5 g | stick | 3
Chocolate Malt Drink | 22 g | sachet | 11
Powdered Milk | 33 g | sachet | 17
Powdered Milk | 150 g | pouch | 76
Powdered Milk | 300 g | pouch | 146
Fresh Milk | 250 mL | pack | 34
Fresh Milk | 1 L | pack | 108
Cereal Drink, Vanilla | 30 g | sachet | 12

# Inumin | cup
Softdrink, Cola | 237 mL | bottle | 16
Softdrink, Cola | 290 mL | bottle | 21
Softdrink, Cola | 1.5 L | bottle | 78
Softdrink, Orange | 290 mL | bottle | 21
Softdrink, Lemon-Lime | 290 mL | bottle | 21
Softdrink, Lemon-Lime | 1.5 L | bottle | 78
Yelo | | pack | 5
Ice Candy | | pcs | 5
Powdered Juice, Orange | 25 g | pack | 12
Powdered Juice, Mango | 25 g | pack | 12
Juice Drink, Pineapple | 240 mL | can | 38
Juice Drink, Apple | 200 mL | pouch | 14
Iced Tea, Lemon | 500 mL | bottle | 29
Energy Drink | 250 mL | bottle | 27
Sports Drink | 500 mL | bottle | 42
Mineral Water | 350 mL | bottle | 11
Mineral Water | 500 mL | bottle | 15
Mineral Water | 1 L | bottle | 25
Probiotic Drink | 80 mL | bottle | 12
Beer | 330 mL | bottle | 54
Beer | 1 L | bottle | 128
Ice, Tube | | pack | 10

# Chichirya at Biskwit | gift
Corn Chips, Cheese | 22 g | pack | 8
Corn Chips, Cheese | 70 g | pack | 28
Potato Chips, Plain | 60 g | pack | 39
Prawn Crackers | 60 g | pack | 24
Fish Crackers | 25 g | pack | 8
Cornick, Garlic | 25 g | pack | 8
Chicharon | 50 g | pack | 28
Mani, Adobo | 25 g | pack | 8
Soda Crackers | 10 × 25 g | pack | 68
Soda Crackers | 25 g | pcs | 8
Chocolate Sandwich Cookies | 28 g | pack | 9
Chocolate Wafer | 25 g | pcs | 9
Cupcake, Chocolate | 38 g | pcs | 10
Cheese Bread Stick | 30 g | pack | 9
Tinapay (Loaf Bread) | 450 g | loaf | 76
Pandesal | | pcs | 3
Polvoron | 24 g | pcs | 8
Marshmallow | 30 g | pack | 12
Mint Candy | | pcs | 1
Butter Candy | | pcs | 1
Lollipop | | pcs | 3
Chewing Gum | | pcs | 2

# Frozen Goods | snowflake
Hotdog | 230 g | pack | 64
Hotdog | 1 kg | pack | 218
Tocino | 220 g | pack | 68
Longganisa | 220 g | pack | 66
Chicken Nuggets | 200 g | pack | 88
Ice Candy | | pcs | 5

# Sabon at Pangangalaga | soap
Shampoo | 11 mL | sachet | 8
Shampoo, Anti-Dandruff | 12 mL | sachet | 9
Hair Conditioner | 11 mL | sachet | 8
Bath Soap, White | 60 g | bar | 23
Bath Soap, White | 135 g | bar | 49
Bath Soap, Germ Protection | 85 g | bar | 42
Bath Soap, Papaya | 135 g | bar | 56
Toothpaste | 22 g | sachet | 14
Toothpaste | 145 mL | tube | 112
Toothbrush | | pcs | 32
Deodorant | 3 mL | sachet | 9
Sanitary Napkin, with Wings | 8 pads | pack | 46
Sanitary Napkin, with Wings | | pcs | 7
Baby Diaper, Medium | | pcs | 11
Baby Diaper, Large | | pcs | 12
Baby Powder | 50 g | bottle | 39
Isopropyl Alcohol 70% | 150 mL | bottle | 45
Isopropyl Alcohol 70% | 500 mL | bottle | 98
Cotton Buds | 108 tips | pack | 25
Disposable Razor | | pcs | 28
Tissue, 2-Ply | | roll | 14

# Panlaba at Panlinis | spray
Detergent Powder | 57 g | sachet | 8
Detergent Powder | 1 kg | pack | 142
Detergent Bar | 390 g | bar | 40
Fabric Conditioner | 25 mL | sachet | 8
Fabric Conditioner | 800 mL | pouch | 158
Bleach | 250 mL | bottle | 20
Bleach | 1 L | bottle | 54
Dishwashing Liquid | 45 mL | sachet | 10
Dishwashing Liquid | 250 mL | bottle | 64
Dishwashing Paste | 200 g | tub | 29
Scouring Pad | | pcs | 12
Toilet Bowl Cleaner | 500 mL | bottle | 84
Walis Tambo | | pcs | 145
Walis Tingting | | pcs | 45

# Load | phone | service
Load 10 | | | 12 | 10
Load 15 | | | 17 | 15
Load 20 | | | 23 | 20
Load 30 | | | 33 | 30
Load 50 | | | 53 | 50
Load 100 | | | 105 | 100

# Sigarilyo | package
Sigarilyo, Red | tingi | pcs | 10
Sigarilyo, Menthol | tingi | pcs | 10

# Gamit sa Bahay | bulb
Posporo | | box | 3
Lighter | | pcs | 15
Kandila | 2 pcs | pack | 12
Katol | 10 coils | box | 43
Battery, AA | 2 pcs | pack | 39
Battery, AAA | 2 pcs | pack | 42
LED Bulb | 9 W | pcs | 95
Uling | | pack | 30
Garbage Bag, Large | 10 pcs | pack | 38
Plastic Labo, 6 × 10 | 100 pcs | pack | 22
Ice Candy Wrapper | 100 pcs | pack | 18

# School Supplies | pen
Ballpen, Black | | pcs | 8
Ballpen, Blue | | pcs | 8
Pencil No. 2 | | pcs | 8
Notebook | 80 leaves | pcs | 24
Intermediate Pad | 80 leaves | pad | 42
Pad Paper, One Fourth | 80 leaves | pad | 12
Bond Paper, Short | | pcs | 1
Folder, Long | | pcs | 8
Glue | 40 g | bottle | 16
Eraser | | pcs | 7
`;
