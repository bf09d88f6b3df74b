import { colors } from '@/ui/tokens';

/** Answers how bright a colour like "#RRGGBB" is, from 0 for black to 1 for white. */
function brightnessOf(color: string): number {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((place) => {
    const part = Number.parseInt(color.slice(place, place + 2), 16) / 255;
    return part <= 0.03928 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

const contrast = (a: string, b: string) => {
  const [dark = 0, bright = 0] = [brightnessOf(a), brightnessOf(b)].sort((one, other) => one - other);
  return (bright + 0.05) / (dark + 0.05);
};

/** The owner may choose the colour: the words on it are dark or white, whichever can be read better. */
export const inkOn = (color: string): string =>
  contrast(color, colors.text) > contrast(color, colors.textOnBrand) ? colors.text : colors.textOnBrand;
