import { decodeHtml } from '../markdown/decode-html';

const NUMERIC_REFERENCE = /&#(\d+);/g;
const WORD = /\w\S*/g;
const EMAIL = /^[a-z\d`.!#$%&'*+/=?^_{|}~-]+@[a-z\d-]+(\.[a-z\d-]+)*$/i;

type Text = string | null | undefined;

export const TextUtils = {
  /** Titles as people read them: "&#38;" and "&amp;" are "&". */
  normalize(text: Text): string {
    // What a reference stands for is not read again.
    return (text ?? '')
      .split(NUMERIC_REFERENCE)
      .map((part, index) => (index % 2 ? String.fromCharCode(Number(part)) : decodeHtml(part)))
      .join('');
  },

  /** "maleAdult" becomes "Male Adult". */
  prettyPrint(text: Text): string {
    const words = (text ?? '').trim().replace(/[A-Z]/g, ' $&').trim();
    return words.charAt(0).toUpperCase() + words.slice(1);
  },

  /** Addresses with commas between them. */
  parseEmails(text: string): string[] {
    return text
      .split(',')
      .map((address) => address.trim())
      .filter(Boolean);
  },

  validateEmail(address: string): boolean {
    return EMAIL.test(address);
  },

  toTitleCase(text: string): string {
    return text.replace(WORD, (word) => word[0].toUpperCase() + word.slice(1).toLowerCase());
  },
};
