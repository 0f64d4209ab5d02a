import { Failure, getBackendError } from '../records/failure';
import { PartnerSupportLinks, SupportPartner } from '../support/partner-support-links';

const RETRIEVAL_NUMBERS = ['00124', '00125', '00110', '00111', '00112'];
const ADVICE = 'Please contact your administrator [here](';

/** What people are told of errors that only their institution can mend, by the number in the id. */
const TEXTS: Record<string, [problem: string, advice: string]> = {
  '00122': ['We were unable to find an account associated with your institution.', ADVICE],
  '00123': ['There are multiple team accounts associated with your institution.', ADVICE],
  ...Object.fromEntries(
    RETRIEVAL_NUMBERS.map((number) => [
      number,
      [
        'There was an issue with retrieving information from your institution.',
        'Please try again or contact your administrator [here](',
      ],
    ]),
  ),
};
const ERROR_ID = /^(?:OPPH|SUH|SIH|FSH|GSH)01\.(\d{5})$/;
/** Only two of the services have that error. */
const ABSENT = /^(?:SUH|SIH|GSH)01\.00125$/;

/** What to tell of a failed request. Empty where the back end says nothing. */
export function serverErrorMessage(failure: Failure | null | undefined): string {
  const error = getBackendError(failure);
  const id = error?.error_id ?? '';
  const text = ABSENT.test(id) ? undefined : TEXTS[id.match(ERROR_ID)?.[1] ?? ''];
  if (text) {
    const [problem, advice] = text;
    const link = PartnerSupportLinks[SupportPartner.Pelmark];
    return `${problem} \n      ${advice}${link}) and provide this error ID: ${id}.`;
  }
  return (error?.message ?? '').replace(/^\[(.+)\]$/, '$1').replace(/^'(.+)'$/, '$1');
}
