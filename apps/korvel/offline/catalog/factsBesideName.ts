import { factForm } from './nameForm';
import type { CatalogItem } from './types';

type Described = Pick<CatalogItem, 'name' | 'size' | 'color' | 'brand' | 'modelNumber'>;

/** Which of several Colas it is: "1.5 L", where the name doesn't say so itself. */
export const factsBesideName = ({ name, size, color, brand, modelNumber }: Described): string =>
  [size, color, brand, modelNumber]
    .filter((fact) => fact && !factForm(name).includes(factForm(fact)))
    .join(' · ');
