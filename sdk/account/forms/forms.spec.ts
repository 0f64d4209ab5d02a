/*
 * Tests the helpers of the forms: the check of address lists, their reading, the texts for failed
 * requests and the reading out of field errors. The first ones are plain functions that are called
 * directly. The last test needs a component and a mocked announcer, and it moves a fake clock by
 * hand.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { TestBed } from '@angular/core/testing';
import { FormControl } from '@angular/forms';
import { firstValueFrom, Observable } from 'rxjs';
import { emailListValidator } from './email-list-validator';
import { FormFieldComponent } from './form-field.component';
import { readEmailList } from './read-email-list';
import { serverErrorMessage } from './server-error-message';

describe('emailListValidator', () => {
  // The same address again and again: repeats count towards the limit.
  const many = (count: number) => Array(count).fill('a@b.example').join(',');

  it.each([
    ['a@b.example, ,c@d.example,', 50, null],
    [' , ', 50, { required: true }],
    [many(50), 50, null],
    [many(51), 50, { maxEmailsExceeded: true, currentEmailCount: 51 }],
    [many(51), undefined, null],
    [
      'a@b.example,b,c',
      2,
      { maxEmailsExceeded: true, currentEmailCount: 3, invalidEmails: ['b', 'c'] },
    ],
  ])('judges %s with the limit %j', async (text, limit, errors) => {
    // The type also allows a promise, so it has to be narrowed for firstValueFrom.
    const result = emailListValidator(limit)(new FormControl(text)) as Observable<unknown>;
    expect(await firstValueFrom(result)).toEqual(errors);
  });
});

it('reads each address once, however its capitals are written', () => {
  expect(readEmailList('Eve@b.example, a@b.example, eve@b.example,')).toEqual([
    'Eve@b.example',
    'a@b.example',
  ]);
});

describe('serverErrorMessage', () => {
  // Brackets come off before quotes, once each, so a quoted '[Wrong]' keeps its brackets. The
  // pattern wants at least one character and its dot stops at a line break, so '[]' and '[a\nb]'
  // stay whole.
  it.each([
    ['', "['Wrong password']", 'Wrong password'],
    ['', "'[Wrong]'", '[Wrong]'],
    ['', '[]', '[]'],
    ['', '[a\nb]', '[a\nb]'],
    ['SUH01.00125', 'Own text', 'Own text'],
    ['', undefined, ''],
  ])('of "%s" with %j is %j', (error_id, message, text) => {
    expect(serverErrorMessage({ error: { error: { error_id, message } as object } })).toBe(text);
  });

  it('says nothing where a proxy has answered with a page', () => {
    // This error has a message of its own, which must not pass for one from the back end.
    const error = new SyntaxError('Unexpected token \'<\', "<html>" is not valid JSON');
    expect(serverErrorMessage({ error: { error } })).toBe('');
  });

  it('sends people to their administrator', () => {
    // The same number as in the row with SUH above, but with this prefix the fixed text is used.
    const failure = { error: { error: { error_id: 'FSH01.00125' } as object } };
    expect(serverErrorMessage(failure)).toBe(
      'There was an issue with retrieving information from your institution. \n      Please try again or contact your administrator [here](https://tools.pelmark.example/support/index_inner.html) and provide this error ID: FSH01.00125.',
    );
    expect(serverErrorMessage(undefined)).toBe('');
  });
});

it('reads out what is wrong with a field only once its writer pauses', () => {
  vi.useFakeTimers();
  const announce = vi.spyOn(TestBed.inject(LiveAnnouncer), 'announce').mockResolvedValue();
  const fixture = TestBed.createComponent(FormFieldComponent);
  // Five rounds of 300 ms make 1500, more than the pause of 1000: a timer that writing did not
  // restart would speak too early.
  const same = Array(5).fill('ben is wrong');
  for (const error of ['b is wrong', 'be is wrong', '', ...same]) {
    fixture.componentRef.setInput('error', error);
    fixture.detectChanges();
    // This event doesn't bubble, so it has to be sent to the label itself, where the component
    // listens.
    fixture.nativeElement.firstElementChild.dispatchEvent(new Event('input'));
    vi.advanceTimersByTime(300);
  }
  expect(fixture.nativeElement.textContent).toContain('ben is wrong');
  expect(announce).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(announce.mock.calls).toEqual([['ben is wrong', 'assertive']]);
});
