// Feeds by the sack and by the kilo, and what farms and backyards need besides. Nothing that needs a prescription.
export const agriVetShelves = `
# Hog Feeds | package
Hog Pre-Starter Pellet | | kg | 52
Hog Starter Pellet | | kg | 43
Hog Starter Pellet | 50 kg | sack | 2020
Hog Grower Pellet | | kg | 40
Hog Grower Pellet | 50 kg | sack | 1880
Hog Finisher Pellet | | kg | 39
Hog Finisher Pellet | 50 kg | sack | 1820
Brood Sow Pellet | 50 kg | sack | 1860

# Poultry Feeds | package
Chick Booster Crumble | | kg | 48
Chick Booster Crumble | 50 kg | sack | 2190
Broiler Starter Crumble | | kg | 45
Broiler Finisher Pellet | | kg | 43
Layer Mash | | kg | 40
Layer Mash | 50 kg | sack | 1840
Duck Layer Pellet | 50 kg | sack | 1780
Gamefowl Maintenance Pellet | | kg | 46
Gamefowl Conditioner Grains | | kg | 54
Cracked Corn | | kg | 33
Whole Corn | | kg | 32
Rice Bran (Darak) | | kg | 20

# Pet Food | pet
Dog Food, Adult | | kg | 108
Dog Food, Adult | 20 kg | sack | 1980
Dog Food, Puppy | | kg | 138
Cat Food, Adult | | kg | 165
Cat Food, Pouch | 80 g | pouch | 28
Cat Litter | 10 L | bag | 265
Dog Shampoo | 250 mL | bottle | 145
Dog Collar | | pcs | 75

# Fertilizer | flower
Urea 46-0-0 | | kg | 38
Urea 46-0-0 | 50 kg | bag | 1680
Complete 14-14-14 | | kg | 42
Complete 14-14-14 | 50 kg | bag | 1790
Ammonium Sulfate 21-0-0 | 50 kg | bag | 980
Muriate of Potash 0-0-60 | 50 kg | bag | 1850
Organic Fertilizer | 50 kg | bag | 385
Vermicast | 1 kg | pack | 35
Foliar Fertilizer | 250 mL | bottle | 155

# Seeds | apple
Pechay Seeds | 10 g | pack | 45
Kangkong Seeds | 50 g | pack | 48
Okra Seeds | 10 g | pack | 45
Talong Seeds | 5 g | pack | 68
Ampalaya Seeds | 5 g | pack | 85
Sitaw Seeds | 50 g | pack | 75
Kamatis Seeds | 5 g | pack | 78
Rice Seeds, Certified | 20 kg | bag | 980

# Crop Protection | spray
Herbicide, Broad Spectrum | 1 L | bottle | 345
Insecticide, Vegetable | 250 mL | bottle | 195
Fungicide Powder | 250 g | pack | 135
Snail Bait | 250 g | pack | 120
Rat Bait | 100 g | pack | 45

# Animal Care | medicine
Vitamins with Electrolytes | 100 g | pack | 125
Poultry Dewormer Powder | 5 g | sachet | 18
Hog Dewormer Powder | 5 g | sachet | 20
Disinfectant Concentrate | 1 L | bottle | 295
Wound Spray | 60 mL | bottle | 165
Mineral Block | 2 kg | pcs | 185

# Farm Supplies | tool
Knapsack Sprayer | 16 L | pcs | 1290
Poultry Waterer | 1 gal | pcs | 98
Poultry Feeder | 3 kg | pcs | 115
Brooder Bulb | 100 W | pcs | 125
Chicken Wire | 3 ft | m | 68
Nylon Rope | 6 mm | m | 9
Empty Sack | 50 kg | pcs | 12
Rubber Boots | | pair | 345
`;
