/*
 * Sets, reads and erases cookies, one of whose names ends in the other.
 */
import { Orvex } from '../orvex';

it('finds a cookie by its whole name, until it is erased', () => {
  const { cookies } = Orvex;
  // Contains 'name=' too, so a looser search could return 'other'.
  cookies.setCookie('second.name', 'other');
  cookies.setCookie('name', 'a=b', 2);
  expect(cookies.getCookie('name')).toBe('a=b');
  cookies.eraseCookie('name');
  expect(cookies.getCookie('name')).toBeNull();
  expect(cookies.getCookie('second.name')).toBe('other');
});
