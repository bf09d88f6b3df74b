/** Their build writes styles into the page. */
declare module '*.css';
