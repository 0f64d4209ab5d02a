import { TextUtils } from '../../ui/text/text-utils';

/** Each address once, as it was first written. Capitals make no other person of it. */
export function readEmailList(text: string): string[] {
  const emails = TextUtils.parseEmails(text);
  const people = emails.map((email) => email.toLowerCase());
  return emails.filter((_, index) => people.indexOf(people[index]) === index);
}
