import { createContext } from 'react';

const Nothing = () => null;

/**
 * Takes the place of the router's own headers, badges and the like in the page. The router names all its parts in one place, so
 * that every visit would load them; no screen here has them.
 */
export { Nothing as Badge, Nothing as Header };

/** What the router says while developing stands above the planner's tabs only if it knows their height. */
export const BottomTabBarHeightContext = createContext<number | undefined>(undefined);
