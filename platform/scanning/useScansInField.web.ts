import type { TextInputProps } from 'react-native';

/** A browser's page hears scanners by itself, whatever has the focus. */
export const useScansInField = (input: TextInputProps): TextInputProps => input;
