/*
 * Plays touches on the signature field through raw responder events and looks at the ink that
 * comes out. The form holds the value in state, so each new line is added to what was reported
 * before.
 */
import { fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { SignatureField } from './SignatureField';
import { inkOf } from './signatureInk';

const signed = jest.fn();

function Form() {
  const [value, setValue] = useState('');
  const change = (next: string) => {
    // The field reports an address; `inkOf` gives back the path text, which can be compared.
    signed(inkOf(next));
    setValue(next);
  };
  return <SignatureField label="Sign here" value={value} onChange={change} />;
}

test('a finger that only touches the field has signed nothing; the dot belongs to the line that follows', () => {
  render(<Form />);
  const at = (x: number) => ({ nativeEvent: { pageX: x, pageY: 5, locationX: x, locationY: 5 } });
  const draw = (...places: number[]) => {
    const field = screen.getByLabelText('Sign here');
    fireEvent(field, 'responderGrant', at(places[0] ?? 0));
    for (const place of places.slice(1)) fireEvent(field, 'responderMove', at(place));
    fireEvent(field, 'responderRelease');
  };
  draw(7);
  expect(signed).not.toHaveBeenCalled();
  draw(20, 60);
  // The dot at 7 was held back until a line followed, so both arrive in one value.
  expect(signed).toHaveBeenLastCalledWith('M7 5l0 1M20 5l0 1L60 5');
  fireEvent.press(screen.getByText('Sign again'));
  // Another mere touch reports nothing: the last call is still the empty value from "Sign again".
  draw(9);
  expect(signed).toHaveBeenLastCalledWith('');
});
