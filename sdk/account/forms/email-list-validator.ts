/*
 * Checks a text of addresses and reports all that is wrong with it in one object. The answer is
 * there at once, wrapped in an observable because Angular wants one from an async validator.
 */
import { AbstractControl, AsyncValidatorFn, ValidationErrors } from '@angular/forms';
import { of } from 'rxjs';
import { TextUtils } from '../../ui/text/text-utils';

export interface EmailListErrors extends ValidationErrors {
  maxEmailsExceeded?: true;
  currentEmailCount?: number;
  invalidEmails?: string[];
  /** Commas and blanks name nobody. */
  required?: true;
}

/** For addresses with commas between them. Without a limit there may be any number. */
export function emailListValidator(limit?: number): AsyncValidatorFn {
  return ({ value }: AbstractControl<string>) => {
    const emails = TextUtils.parseEmails(value ?? '');
    const invalidEmails = emails.filter((email) => !TextUtils.validateEmail(email));
    // A condition that fails spreads false or 0, which adds no key.
    const errors: EmailListErrors = {
      ...(typeof limit === 'number' &&
        emails.length > limit && { maxEmailsExceeded: true, currentEmailCount: emails.length }),
      ...(invalidEmails.length && { invalidEmails }),
      ...(!emails.length && { required: true }),
    };
    // Angular takes null for valid; an empty object would count as an error.
    return of(Object.keys(errors).length ? errors : null);
  };
}
