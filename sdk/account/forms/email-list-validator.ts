import { AbstractControl, AsyncValidatorFn, ValidationErrors } from '@angular/forms';
import { of } from 'rxjs';
import { TextUtils } from '../../ui/text/text-utils';

export interface EmailListErrors extends ValidationErrors {
  maxEmailsExceeded?: true;
  currentEmailCount?: number;
  invalidEmails?: string[];
}

/** For addresses with commas between them. Without a limit there may be any number. */
export function emailListValidator(limit?: number): AsyncValidatorFn {
  return ({ value }: AbstractControl<string>) => {
    const emails = TextUtils.parseEmails(value ?? '');
    const invalidEmails = emails.filter((email) => !TextUtils.validateEmail(email));
    const isBlank = !!value && !emails.length;
    const errors: EmailListErrors = {
      ...(typeof limit === 'number' &&
        emails.length > limit && { maxEmailsExceeded: true, currentEmailCount: emails.length }),
      ...((isBlank || invalidEmails.length) && { invalidEmails }),
    };
    return of(Object.keys(errors).length ? errors : null);
  };
}
