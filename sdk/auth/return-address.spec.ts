/*
 * Covers both outcomes of a sign-in: a token in the address, and none.
 */
import { getReturnAddress } from './return-address';

it.each([
  ['#state=1&id_token=abc&x=2', 'quorvane://id_token=abc&x=2'],
  ['?error=denied', 'https://viewer.test:8080'],
])('leads a sign-in that ended with %s to %s', (result, address) => {
  expect(getReturnAddress(new URL(`http://viewer.test:8080/sdk/auth.html${result}`))).toBe(address);
});
